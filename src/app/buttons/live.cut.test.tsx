import { screen } from '@testing-library/react-native/pure';
import { backAgain, shortBreak } from '../../core/backend/backAgain';
import { loseAnswers, until } from '../../core/backend/testing';
import { addDays, localDay } from '../../core/time/time';
import { drawnApp } from './drawnApp';
import { isInSight, missing, press, readToast, see, write } from './hand';

const app = drawnApp();

/** Their news are told before it is known that the answers are lost. */
const loseAnswer = (address: string, times = 1) => loseAnswers(address, times, 2500);

test('whoever writes in the room while a Touch Down is still on its way is not called away from it', async () => {
  const [me, host] = await app.people('in_the_stand', 'stadium');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Derby night',
    event_date: localDay(),
    event_time: '00:00',
    end_date: addDays(localDay(), 1),
  });
  await app.open(me, `/event/${event_id}`);
  await see('Touch Down');
  const real = globalThis.fetch;
  let letGo = () => {};
  const held = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  globalThis.fetch = async (...request) => {
    if (String(request[0]).includes('live_checkins') && request[1]?.method === 'POST') await held;
    return real(...request);
  };
  await press('Touch Down > Public > Event Chat');
  await write('Message', 'Row 12, where are you?');
  letGo();
  await see('Touched Down!');
  globalThis.fetch = real;
  await readToast();
  expect(isInSight('People you keep touching down with')).toBe(false);
  await press('Send');
});

test('where an answer is lost, songs show what is stored', async () => {
  const [me, host] = await app.people('lebo', 'kagiso');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Yard night',
    event_date: addDays(localDay(), 1),
  });
  const playlist_id = await app.backend.insert('event_playlists', { event_id });
  const song = { playlist_id, track_id: 'a', title: 'Mielie Moon', added_by: me.id };
  await app.backend.insert('event_playlist_tracks', song);
  const stored = app.row(
    'select count(*)::int as songs, sum(votes)::int as votes from event_playlist_tracks',
  );
  await app.open(me, `/event/${event_id}`);
  await see('Yard night');
  await press('Playlist');
  await see('Vote for Mielie Moon');

  loseAnswer('rpc/vote_track');
  await press('Vote for Mielie Moon');
  await until(stored, ({ votes }) => votes === 1);
  await see('Vote for Mielie Moon, 1 vote');

  loseAnswer('event_playlist_tracks');
  await press('Remove Mielie Moon');
  await missing('Mielie Moon');
  await until(stored, ({ songs }) => songs === 0);
  expect(isInSight('Could not remove')).toBe(false);
});

test('where an answer is lost, a vote on the programme and a line in the room stand once', async () => {
  const [me, host] = await app.people('thabo', 'naledi');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Roof night',
    event_date: addDays(localDay(), 1),
    schedule: JSON.stringify([{ time: '20:00', title: 'Doors' }]),
  });
  const poll = { event_id, author_id: host.id, question: 'Which first?', options: '["Velvet", "Paraffin"]' };
  await app.backend.insert('event_polls', poll);
  const stored = app.row(
    `select (select jsonb_array_length(votes -> 'Velvet') from event_polls where event_id = $1) as votes,
      (select count(*)::int from event_chat_messages where event_id = $1) as lines`,
    event_id,
  );
  await app.open(me, `/event/${event_id}`);
  await see('Which first?');
  loseAnswer('rpc/cast_poll_vote', 2);
  await press('Velvet, 0%');
  await until(stored, ({ votes }) => votes === 1);
  await see('Velvet, 100%');
  expect(isInSight('Vote failed')).toBe(false);

  await press('Event Chat');
  await write('Message', 'Who is up there?');
  loseAnswer('event_chat_messages');
  await press('Send');
  await until(stored, ({ lines }) => lines === 1);
  await new Promise((resolve) => setTimeout(resolve, 6000));
  expect(screen.queryAllByText('Who is up there?')).toHaveLength(1);
  expect(await stored()).toEqual({ votes: 1, lines: 1 });
});

test('where an answer is lost, a seat that was asked for stays so', async () => {
  const [me, driver] = await app.people('rides', 'drives');
  const event_id = await app.backend.insert('events', {
    author_id: driver.id,
    title: 'Far night',
    event_date: addDays(localDay(), 1),
  });
  const lift = { event_id, driver_id: driver.id, departure_area: 'Melville', seats_available: 2 };
  await app.backend.insert('event_carpools', lift);
  await app.open(me, `/event/${event_id}`);
  loseAnswers('event_carpool_requests', 2);
  await press('Request Seat from drives');
  await see('Seat requested from @drives!');
  await see('Pending');
  await readToast();
});

test('where an answer is lost, the guest list and the event show who is stored, once', async () => {
  const [host] = await app.people('late_cuts');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Cut jokes',
    category: 'art',
    categories: ['comedy'],
    event_date: addDays(localDay(), 1),
  });
  const stored = app.row(
    `select (select count(*)::int from event_guests where event_id = $1) as guests,
      (select count(*)::int from players where full_name = 'Sipho Cut') as cards`,
    event_id,
  );
  await app.open(host, `/event/${event_id}`);
  await press('Manage, Guests & Lineup');
  await write('Search a player, or type a new name…', 'Sipho Cut');
  loseAnswer('rpc/tag_guest', 2);
  await press('Create “Sipho Cut”', 2);
  await see('Could not add guest');
  await readToast();
  await see('Score Sipho Cut');
  await press('Create “Sipho Cut”');
  await see('Added Sipho Cut');
  await readToast();
  expect(await stored()).toEqual({ guests: 1, cards: 1 });

  loseAnswer('event_guests');
  await press('Remove Sipho Cut');
  await until(stored, ({ guests }) => guests === 0);
  await press('Close');
  await missing('Sipho Cut');
  expect(isInSight('Could not remove')).toBe(false);
});

test('whoever opens a party while the line is gone for a moment soon sees who is on stage and who is going', async () => {
  const [me, host] = await app.people('opens', 'plays');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Cellar night',
    event_date: localDay(),
    end_date: addDays(localDay(), 1),
  });
  await app.backend.insert('event_now_playing', { event_id, artist_name: 'Moonchild' });
  await app.open(me);
  await see('Rera Vode');
  const { fetch } = globalThis;
  const line = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    if (/event_tonight|event_attendees/.test(String(request[0])))
      throw new TypeError('Network request failed');
    return fetch(...request);
  });
  await app.open(me, `/event/${event_id}`);
  await see('Cellar night');
  await new Promise((resolve) => setTimeout(resolve, 4000));
  expect(isInSight('Now playing')).toBe(false);
  line.mockClear().mockImplementation(fetch);
  shortBreak.tell();
  await see('Now playing: set by Moonchild');
  await until(() => line.mock.calls.some(([to]) => String(to).includes('event_attendees')));
  line.mockRestore();
});

test('where nobody can say whether a story arrived, it stands once', async () => {
  const [me, friend] = await app.people('retells', 'tells');
  await app.backend.insert('follows', { follower_id: me.id, following_id: friend.id });
  await app.backend.insert('stories', { user_id: friend.id, media_url: friend.file('a.jpg') });
  const stored = app.row('select count(*)::int as stories from stories where user_id = $1', me.id);
  await app.open(me);
  await press('tells');

  const real = globalThis.fetch;
  const cutOff = () => {
    globalThis.fetch = async (...request) => {
      const answer = await real(...request);
      if (String(request[0]).includes('/stories')) throw new TypeError('Network request failed');
      return answer;
    };
  };
  cutOff();
  await press('Reshare', 2);
  await see('Could not reshare');
  await readToast();
  globalThis.fetch = real;
  await press('Reshare');
  await see('Reshared to your story');
  await readToast();
  expect(await stored()).toEqual({ stories: 1 });

  cutOff();
  await press('Reshare');
  await see('Could not reshare');
  await readToast();
  globalThis.fetch = real;
  backAgain.tell();
  await see('Your last story did arrive.');
  expect(await stored()).toEqual({ stories: 2 });
});

test('a line that waits in a room when its writer disappears goes out as the hidden one', async () => {
  const [me, host] = await app.people('thuli', 'hosts');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Long night',
    event_date: addDays(localDay(), 1),
  });
  const stored = app.row(
    `select message, m.created_at > (before_panic ->> 'at')::timestamptz as is_hidden
     from event_chat_messages m join profiles p on p.id = m.user_id where event_id = $1`,
    event_id,
  );
  await app.open(me, `/event/${event_id}`);
  await see('Long night');
  await press('Event Chat');
  const { fetch } = globalThis;
  const line = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  await write('Message', 'Somebody follows me');
  await press('Send');
  await see('No connection');
  const { PanicMode } = await import('../../data/people/panicMode');
  await PanicMode.disappear(me.id);
  // The word that hides them is the slower one.
  line.mockImplementation(async (...request) => {
    if (String(request[0]).includes('panic')) await new Promise((resolve) => setTimeout(resolve, 1000));
    return fetch(...request);
  });
  backAgain.tell();
  expect(await until(stored, Boolean)).toEqual({ message: 'Somebody follows me', is_hidden: true });
  line.mockRestore();
});

test('what somebody who signs out has not sent waits for them, and they are told so', async () => {
  const [me, friend] = await app.people('waits', 'hears');
  const line = { sender_id: friend.id, recipient_id: me.id, body: 'Where are you?', request_accepted: true };
  await app.backend.insert('messages', line);
  const stored = app.row('select count(*)::int as lines from messages where sender_id = $1', me.id);
  await app.open(me);
  await press('Rezuva Vo > @hears');
  await see('Where are you?');
  const cut = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  await write('Message', 'At the gate');
  await press('Send');
  await see('No connection');
  await press('Back > Rera Vode > Settings > Sign out');
  await see('Something of yours is not sent yet');
  await press('Sign out');
  await see('Join Dav Orozo');
  cut.mockRestore();
  expect(await stored()).toEqual({ lines: 0 });
  await app.open(me);
  await until(stored, ({ lines }) => lines === 1);

  const host = await app.backend.person('party_host');
  const eventId = await app.backend.insert('events', { author_id: host.id, title: 'Late Show' });
  const { enqueueCheckin } = await import('../../data/events/door/checkinQueue');
  const { storage } = await import('../../core/store/storage');
  await enqueueCheckin(storage, { eventId, userId: me.id });
  await press('Rera Vode > Settings > Sign out');
  await see('Something of yours is not sent yet');
  await press('Cancel');
});
