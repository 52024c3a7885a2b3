import { screen } from '@testing-library/react-native/pure';
import { backendReconnected, requestsRecovered } from '../../core/backend/connectionSignals';
import { dropResponses, waitUntil } from '../../core/backend/testing';
import { addDays, localDay } from '../../core/time/time';
import { renderApp } from './renderApp';
import { dismissToast, expectHidden, expectVisible, isVisible, tapThrough, write } from './userActions';

const app = renderApp();

/** Drops responses so late that realtime events arrive before the client notices the loss. */
const loseAnswer = (address: string, times = 1) => dropResponses(address, times, 2500);

test("doesn't interrupt the event chat when a Touch Down completes", async () => {
  const [me, host] = await app.people('in_the_stand', 'stadium');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Derby night',
    event_date: localDay(),
    event_time: '00:00',
    end_date: addDays(localDay(), 1),
  });
  await app.open(me, `/event/${event_id}`);
  await expectVisible('Touch Down');
  const real = globalThis.fetch;
  let letGo = () => {};
  const released = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  globalThis.fetch = async (...request) => {
    if (String(request[0]).includes('live_checkins') && request[1]?.method === 'POST') await released;
    return real(...request);
  };
  await tapThrough('Touch Down > Public > Event Chat');
  await write('Message', 'Row 12, where are you?');
  letGo();
  await expectVisible('Touched Down!');
  globalThis.fetch = real;
  await dismissToast();
  expect(isVisible('People you keep touching down with')).toBe(false);
  await tapThrough('Send');
});

test('shows stored songs and votes after lost responses', async () => {
  const [me, host] = await app.people('lebo', 'kagiso');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Yard night',
    event_date: addDays(localDay(), 1),
  });
  const playlist_id = await app.backend.insert('event_playlists', { event_id });
  const song = { playlist_id, track_id: 'a', title: 'Mielie Moon', added_by: me.id };
  await app.backend.insert('event_playlist_tracks', song);
  const storedState = app.row(
    'select count(*)::int as songs, sum(votes)::int as votes from event_playlist_tracks',
  );
  await app.open(me, `/event/${event_id}`);
  await expectVisible('Yard night');
  await tapThrough('Playlist');
  await expectVisible('Vote for Mielie Moon');

  loseAnswer('rpc/vote_track');
  await tapThrough('Vote for Mielie Moon');
  await waitUntil(storedState, ({ votes }) => votes === 1);
  await expectVisible('Vote for Mielie Moon, 1 vote');

  loseAnswer('event_playlist_tracks');
  await tapThrough('Remove Mielie Moon');
  await expectHidden('Mielie Moon');
  await waitUntil(storedState, ({ songs }) => songs === 0);
  expect(isVisible('Could not remove')).toBe(false);
});

test('stores a poll vote and a chat message once after lost responses', async () => {
  const [me, host] = await app.people('thabo', 'naledi');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Roof night',
    event_date: addDays(localDay(), 1),
    schedule: JSON.stringify([{ time: '20:00', title: 'Doors' }]),
  });
  const poll = { event_id, author_id: host.id, question: 'Which first?', options: '["Velvet", "Paraffin"]' };
  await app.backend.insert('event_polls', poll);
  const storedState = app.row(
    `select (select jsonb_array_length(votes -> 'Velvet') from event_polls where event_id = $1) as votes,
      (select count(*)::int from event_chat_messages where event_id = $1) as lines`,
    event_id,
  );
  await app.open(me, `/event/${event_id}`);
  await expectVisible('Which first?');
  loseAnswer('rpc/cast_poll_vote', 2);
  await tapThrough('Velvet, 0%');
  await waitUntil(storedState, ({ votes }) => votes === 1);
  await expectVisible('Velvet, 100%');
  expect(isVisible('Vote failed')).toBe(false);

  await tapThrough('Event Chat');
  await write('Message', 'Who is up there?');
  loseAnswer('event_chat_messages');
  await tapThrough('Send');
  await waitUntil(storedState, ({ lines: messages }) => messages === 1);
  await new Promise((resolve) => setTimeout(resolve, 6000));
  expect(screen.queryAllByText('Who is up there?')).toHaveLength(1);
  expect(await storedState()).toEqual({ votes: 1, lines: 1 });
});

test('keeps a requested seat after lost responses', async () => {
  const [me, driver] = await app.people('rides', 'drives');
  const event_id = await app.backend.insert('events', {
    author_id: driver.id,
    title: 'Far night',
    event_date: addDays(localDay(), 1),
  });
  const lift = { event_id, driver_id: driver.id, departure_area: 'Melville', seats_available: 2 };
  await app.backend.insert('event_carpools', lift);
  await app.open(me, `/event/${event_id}`);
  dropResponses('event_carpool_requests', 3);
  await tapThrough('Request Seat from drives');
  await expectVisible('Seat requested from @drives!');
  await expectVisible('Pending');
  await dismissToast();
});

test('shows the stored guests once after lost responses', async () => {
  const [host] = await app.people('late_cuts');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Cut jokes',
    category: 'art',
    categories: ['comedy'],
    event_date: addDays(localDay(), 1),
  });
  const storedState = app.row(
    `select (select count(*)::int from event_guests where event_id = $1) as guests,
      (select count(*)::int from players where full_name = 'Sipho Cut') as cards`,
    event_id,
  );
  await app.open(host, `/event/${event_id}`);
  await tapThrough('Manage, Guests & Lineup');
  await write('Search a player, or type a new name…', 'Sipho Cut');
  loseAnswer('rpc/tag_guest', 2);
  await tapThrough('Create “Sipho Cut”', 2);
  await expectVisible('Could not add guest');
  await dismissToast();
  await expectVisible('Score Sipho Cut');
  await tapThrough('Create “Sipho Cut”');
  await expectVisible('Added Sipho Cut');
  await dismissToast();
  expect(await storedState()).toEqual({ guests: 1, cards: 1 });

  loseAnswer('event_guests');
  await tapThrough('Remove Sipho Cut');
  await waitUntil(storedState, ({ guests }) => guests === 0);
  await tapThrough('Close');
  await expectHidden('Sipho Cut');
  expect(isVisible('Could not remove')).toBe(false);
});

test('loads the current act and the guests after a short disconnect', async () => {
  const [me, host] = await app.people('opens', 'plays');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Cellar night',
    event_date: localDay(),
    end_date: addDays(localDay(), 1),
  });
  await app.backend.insert('event_now_playing', { event_id, artist_name: 'Moonchild' });
  await app.open(me);
  await expectVisible('Rera Vode');
  const { fetch } = globalThis;
  const fetchSpy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    if (/event_tonight|event_attendees/.test(String(request[0])))
      throw new TypeError('Network request failed');
    return fetch(...request);
  });
  await app.open(me, `/event/${event_id}`);
  await expectVisible('Cellar night');
  await new Promise((resolve) => setTimeout(resolve, 4000));
  expect(isVisible('Now playing')).toBe(false);
  fetchSpy.mockClear().mockImplementation(fetch);
  requestsRecovered.emit();
  await expectVisible('Now playing: set by Moonchild');
  await waitUntil(() => fetchSpy.mock.calls.some(([to]) => String(to).includes('event_attendees')));
  fetchSpy.mockRestore();
});

test('stores a reshared story once after lost responses', async () => {
  const [me, friend] = await app.people('retells', 'tells');
  await app.backend.insert('follows', { follower_id: me.id, following_id: friend.id });
  await app.backend.insert('stories', { user_id: friend.id, media_url: friend.file('a.jpg') });
  const storedState = app.row('select count(*)::int as stories from stories where user_id = $1', me.id);
  await app.open(me);
  await tapThrough('tells');

  const real = globalThis.fetch;
  const cutOff = () => {
    globalThis.fetch = async (...request) => {
      const response = await real(...request);
      if (String(request[0]).includes('/stories')) throw new TypeError('Network request failed');
      return response;
    };
  };
  cutOff();
  await tapThrough('Reshare', 2);
  await expectVisible('Could not reshare');
  await dismissToast();
  globalThis.fetch = real;
  await tapThrough('Reshare');
  await expectVisible('Reshared to your story');
  await dismissToast();
  expect(await storedState()).toEqual({ stories: 1 });

  cutOff();
  await tapThrough('Reshare');
  await expectVisible('Could not reshare');
  await dismissToast();
  globalThis.fetch = real;
  backendReconnected.emit();
  await expectVisible('Your last story was posted.');
  expect(await storedState()).toEqual({ stories: 2 });
});

test('sends a queued chat message only after the user is hidden', async () => {
  const [me, host] = await app.people('thuli', 'hosts');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Long night',
    event_date: addDays(localDay(), 1),
  });
  const storedState = app.row(
    `select message, m.created_at > (before_panic ->> 'at')::timestamptz as is_hidden
     from event_chat_messages m join profiles p on p.id = m.user_id where event_id = $1`,
    event_id,
  );
  await app.open(me, `/event/${event_id}`);
  await expectVisible('Long night');
  await tapThrough('Event Chat');
  const { fetch } = globalThis;
  const fetchSpy = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  await write('Message', 'Somebody follows me');
  await tapThrough('Send');
  await expectVisible('No connection');
  const { PanicMode } = await import('../../data/people/panicMode');
  await PanicMode.disappear(me.id);
  // Delay the request that hides the user. The message has to wait for it.
  fetchSpy.mockImplementation(async (...request) => {
    if (String(request[0]).includes('panic')) await new Promise((resolve) => setTimeout(resolve, 1000));
    return fetch(...request);
  });
  backendReconnected.emit();
  expect(await waitUntil(storedState, Boolean)).toEqual({ message: 'Somebody follows me', is_hidden: true });
  fetchSpy.mockRestore();
});

test('warns about unsent messages on sign-out and sends them later', async () => {
  const [me, friend] = await app.people('waits', 'hears');
  const message = {
    sender_id: friend.id,
    recipient_id: me.id,
    body: 'Where are you?',
    request_accepted: true,
  };
  await app.backend.insert('messages', message);
  const storedState = app.row('select count(*)::int as lines from messages where sender_id = $1', me.id);
  await app.open(me);
  await tapThrough('Rezuva Vo > @hears');
  await expectVisible('Where are you?');
  const fetchSpy = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  await write('Message', 'At the gate');
  await tapThrough('Send');
  await expectVisible('No connection');
  await tapThrough('Back > Rera Vode > Settings > Sign out');
  await expectVisible('Something of yours is not sent yet');
  await tapThrough('Sign out');
  await expectVisible('Join Dav Orozo');
  fetchSpy.mockRestore();
  expect(await storedState()).toEqual({ lines: 0 });
  await app.open(me);
  await waitUntil(storedState, ({ lines: messages }) => messages === 1);

  const host = await app.backend.person('party_host');
  const eventId = await app.backend.insert('events', { author_id: host.id, title: 'Late Show' });
  const { enqueueCheckin } = await import('../../data/events/door/checkinQueue');
  const { storage } = await import('../../core/store/storage');
  await enqueueCheckin(storage, { eventId, userId: me.id });
  await tapThrough('Rera Vode > Settings > Sign out');
  await expectVisible('Something of yours is not sent yet');
  await tapThrough('Cancel');
});
