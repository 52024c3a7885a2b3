import { addDays, localDay } from '../../core/time/time';
import { renderApp } from './renderApp';
import { dismissToast, expectHidden, expectVisible, tapThrough, write } from './userActions';

const app = renderApp();

const GIF = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAACAkQBADs=';
jest.mock('../../device/files/pickMedia', () => ({
  pickMedia: async () => [{ uri: GIF, type: 'image', mimeType: 'image/gif', width: 1, height: 1 }],
}));

/** React Native provides `XMLHttpRequest` for uploads, Jest doesn't. */
class FileRequest {
  upload = {};
  status = 0;
  responseText = '';
  private address = '';
  private headers: Record<string, string> = {};
  onload?: () => void;
  onabort?: () => void;
  onerror?: () => void;
  open(_: string, address: string) {
    this.address = address;
  }
  setRequestHeader(name: string, value: string) {
    this.headers[name] = value;
  }
  async send(body: ArrayBuffer) {
    const response = await fetch(this.address, { method: 'POST', headers: this.headers, body });
    this.status = response.status;
    this.responseText = await response.text();
    this.onload?.();
  }
  abort() {
    this.onabort?.();
  }
}
globalThis.XMLHttpRequest = FileRequest as never;

/** Delays all requests to this address until the returned function is called. */
function hold(address: string) {
  const real = globalThis.fetch;
  let letGo = () => {};
  const released = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  globalThis.fetch = async (...request) => {
    if (String(request[0]).includes(address)) await released;
    return real(...request);
  };
  return () => {
    globalThis.fetch = real;
    letGo();
  };
}

test('posts a moment whose form was closed during the upload', async () => {
  const [me, host] = await app.people('lebo', 'kagiso');
  const inAnHour = new Date(Date.now() + 3_600_000);
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Roof party',
    // Guests can post moments before the start, while they queue.
    event_date: localDay(inAnHour),
    event_time: inAnHour.toTimeString().slice(0, 5),
  });
  await app.backend.insert('event_rsvps', { event_id, user_id: me.id, status: 'going' });
  await app.backend.insert('event_checkins', { event_id, user_id: me.id });
  const storedState = app.row('select count(*)::int as moments from event_moments');
  await app.open(me, `/event/${event_id}`);
  await expectVisible('Roof party');

  const letGo = hold('new_folder');
  await tapThrough('Moments > Tap to pick photo or video > Post Moment');
  await tapThrough('Close');
  await expectHidden('Add a Moment');
  letGo();
  await expectVisible('Moment posted!');
  expect(await storedState()).toEqual({ moments: 1 });

  await dismissToast();
  await tapThrough('Share Your Moment > Tap to pick photo or video');
  await app.refused(async () => {
    await tapThrough('Post Moment');
    await expectVisible('Failed');
  });
  expect(await storedState()).toEqual({ moments: 1 });
  // The failed form keeps its input.
  await tapThrough('Post Moment');
  await expectHidden('Add a Moment');
  expect(await storedState()).toEqual({ moments: 2 });
});

test('reports the failure of a form that is already closed', async () => {
  const [me] = await app.people('thabo');
  await app.open(me);
  await tapThrough('Explore > Yolv services · live > Gig Mode > Post Gig');
  await write('Title *', 'Two wardrobes');
  await write('Description *', 'No manual');
  await write('Pay (Rands) *', '300');
  await app.refused(async () => {
    const letGo = hold('create_gig_post');
    await tapThrough('POST GIG > Close');
    await expectHidden('POST A GIG');
    letGo();
    await expectVisible('Could not post gig');
  });
});

test('keeps an event as a draft if its form closes before posting', async () => {
  const [me] = await app.people('zanele');
  await app.open(me);
  await tapThrough('Vuv Uvod > Post a Yolv > or paste the event text instead');
  await write(
    'Event text',
    `Garden jazz\n${addDays(localDay(), 3)} 18:00\nVenue: Old Mill Yard, Cape Town\nVinyl and wine under the trees.`,
  );
  await tapThrough('Auto-fill from text > Next > Add Photos & Videos (up to 30) > Next');
  const letGo = hold('new_folder');
  await tapThrough('Announce event > Close');
  await expectHidden('New Royal Vibe');
  letGo();
  await expectVisible('Not posted yet');
  expect(await app.row('select count(*)::int as events from events where author_id = $1', me.id)()).toEqual({
    events: 0,
  });
  await tapThrough('Post a Yolv');
  await expectVisible('Your draft is back');
});
