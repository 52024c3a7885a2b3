import { addDays, localDay } from '../../core/time/time';
import { drawnApp } from './drawnApp';
import { missing, press, readToast, see, write } from './hand';

const app = drawnApp();

const GIF = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAACAkQBADs=';
jest.mock('../../device/files/pickMedia', () => ({
  pickMedia: async () => [{ uri: GIF, type: 'image', mimeType: 'image/gif', width: 1, height: 1 }],
}));

/** Only a phone has a way of its own for files. */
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
    const answer = await fetch(this.address, { method: 'POST', headers: this.headers, body });
    this.status = answer.status;
    this.responseText = await answer.text();
    this.onload?.();
  }
  abort() {
    this.onabort?.();
  }
}
globalThis.XMLHttpRequest = FileRequest as never;

/** What is asked of this address waits until it is let go. */
function hold(address: string) {
  const real = globalThis.fetch;
  let letGo = () => {};
  const held = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  globalThis.fetch = async (...request) => {
    if (String(request[0]).includes(address)) await held;
    return real(...request);
  };
  return () => {
    globalThis.fetch = real;
    letGo();
  };
}

test('a moment goes on when its form is closed while its picture is on its way', async () => {
  const [me, host] = await app.people('lebo', 'kagiso');
  const inAnHour = new Date(Date.now() + 3_600_000);
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Roof party',
    // Guests post from the queue already.
    event_date: localDay(inAnHour),
    event_time: inAnHour.toTimeString().slice(0, 5),
  });
  await app.backend.insert('event_rsvps', { event_id, user_id: me.id, status: 'going' });
  await app.backend.insert('event_checkins', { event_id, user_id: me.id });
  const stored = app.row('select count(*)::int as moments from event_moments');
  await app.open(me, `/event/${event_id}`);
  await see('Roof party');

  const letGo = hold('new_folder');
  await press('Moments > Tap to pick photo or video > Post Moment');
  await press('Close');
  await missing('Add a Moment');
  letGo();
  await see('Moment posted!');
  expect(await stored()).toEqual({ moments: 1 });

  await readToast();
  await press('Share Your Moment > Tap to pick photo or video');
  await app.refused(async () => {
    await press('Post Moment');
    await see('Failed');
  });
  expect(await stored()).toEqual({ moments: 1 });
  // It stands there as it was.
  await press('Post Moment');
  await missing('Add a Moment');
  expect(await stored()).toEqual({ moments: 2 });
});

test('whoever closes a form before it failed is told that it did', async () => {
  const [me] = await app.people('thabo');
  await app.open(me);
  await press('Explore > Yolv services · live > Gig Mode > Post Gig');
  await write('Title *', 'Two wardrobes');
  await write('Description *', 'No manual');
  await write('Pay (Rands) *', '300');
  await app.refused(async () => {
    const letGo = hold('create_gig_post');
    await press('POST GIG > Close');
    await missing('POST A GIG');
    letGo();
    await see('Could not post gig');
  });
});

test('whoever closes an event that is still being sent is told that it is not out, and finds it again', async () => {
  const [me] = await app.people('zanele');
  await app.open(me);
  await press('Vuv Uvod > Post a Yolv > or paste the event text instead');
  await write(
    'Event text',
    `Garden jazz\n${addDays(localDay(), 3)} 18:00\nVenue: Old Mill Yard, Cape Town\nVinyl and wine under the trees.`,
  );
  await press('Auto-fill from text > Next > Add Photos & Videos (up to 30) > Next');
  const letGo = hold('new_folder');
  await press('Announce event > Close');
  await missing('New Royal Vibe');
  letGo();
  await see('Not announced yet');
  expect(await app.row('select count(*)::int as events from events where author_id = $1', me.id)()).toEqual({
    events: 0,
  });
  await press('Post a Yolv');
  await see('Your draft is back');
});
