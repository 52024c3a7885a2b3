import { act, fireEvent, screen } from '@testing-library/react-native/pure';
import { dropResponses, waitUntil } from '../../core/backend/testing';
import { addDays, localDay } from '../../core/time/time';
import { renderApp } from './renderApp';
import { dismissToast, expectHidden, expectVisible, tapThrough, write } from './userActions';

const app = renderApp();

async function pick(...options: string[]) {
  for (const name of options) {
    const find = () => screen.queryAllByRole(/^(radio|checkbox)$/, { name }).at(0);
    await waitUntil(find);
    await act(async () => fireEvent.press(find()!));
  }
}

test('creates, votes on and deletes a schedule poll', async () => {
  const [me, host] = await app.people('lebo', 'kagiso');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Kwela night',
    event_date: addDays(localDay(), 1),
    schedule: JSON.stringify([
      { time: '20:00', title: 'Doors' },
      { time: '22:30', title: 'Amber Room', performer: 'Amber' },
    ]),
  });
  const storedState = app.row(
    `select (select schedule_slot ->> 'title' from event_polls) as slot,
      (select sum(jsonb_array_length(v.value))::int from event_polls p, jsonb_each(p.votes) v) as votes,
      (select v.key from event_polls p, jsonb_each(p.votes) v where v.value <> '[]') as choice`,
  );
  await app.open(me, `/event/${event_id}`);
  await tapThrough('22:30, Amber Room > Add poll for this slot');
  await expectVisible('for 22:30 — Amber Room');
  await app.pressEach(storedState, [['Launch poll 🗳️', {}, 'Add a question first.']]);
  await write('Your question *', 'Which one first?');
  await app.pressEach(storedState, [['Launch poll 🗳️', {}, 'Need at least 2 options.']]);
  await write('Option 1', 'Velvet');
  await write('Option 2', 'Paraffin');
  await app.pressEach(storedState, [
    ['Launch poll 🗳️', { slot: 'Amber Room' }, 'Poll created!', 'Could not create poll — try again.'],
    ['Polls', {}, 'Vote in the schedule.'],
    ['Info > Velvet, 0%', { votes: 1, choice: 'Velvet' }, 'Velvet, 100%', 'Vote failed — try again'],
    ['Paraffin, 0%', { votes: 1, choice: 'Paraffin' }, 'Paraffin, 100%', 'Vote failed — try again'],
    ['Paraffin, 100%', { votes: 0, choice: null }, 'Paraffin, 0%', 'Vote failed — try again'],
    [
      'Delete poll Which one first? > Delete',
      { slot: null, votes: null, choice: null },
      undefined,
      'Could not delete this poll.',
    ],
  ]);
  // Only the response is lost. The poll is stored, and others can vote on it.
  dropResponses('event_polls', 3);
  await tapThrough('Create Poll');
  for (const [field, text] of [
    ['Your question *', 'Encore?'],
    ['Option 1', 'Yes'],
    ['Option 2', 'No'],
  ])
    await write(field, text);
  await tapThrough('Launch poll 🗳️');
  await expectVisible('Could not create poll — try again.');
  await dismissToast();
  await expectVisible('Poll created! 🗳️');
  await expectHidden('Launch poll 🗳️');
});

test('creates, votes on and deletes polls as a co-host', async () => {
  const [me, host] = await app.people('thabo', 'naledi');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Roof night',
    event_date: addDays(localDay(), 1),
  });
  await app.backend.insert('event_roles', { event_id, user_id: me.id, role: 'co_host' });
  await app.backend.insert('event_polls', {
    event_id,
    created_by: host.id,
    question: 'Which floor?',
    options: '["Up", "Down"]',
  });
  const storedState = app.row(
    `select string_agg(question || vote_counts::text, ', ' order by created_at) as polls
     from event_polls where event_id = $1`,
    event_id,
  );
  await app.open(me, `/event/${event_id}`);
  await expectVisible('⚙️ Manage');
  await tapThrough('Polls');
  await expectVisible('Which floor?');
  await expectHidden('General Polls');
  await pick('Up', 'Down');
  // The selection is kept after a connection error.
  const fetchSpy = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  await tapThrough('Cast Vote');
  await expectVisible('No answer. Your vote may not count yet');
  await dismissToast();
  fetchSpy.mockRestore();
  await app.pressEach(storedState, [
    ['Cast Vote', { polls: 'Which floor?{0,1}' }, 'Down, 100%', 'Vote failed. Try again.'],
    ['New Poll > Post Poll', {}, 'Question required'],
  ]);
  await write('Question', 'One more song?');
  await write('Option 1', 'Taxi Home');
  // Changing the tab keeps the draft.
  await tapThrough('Info > Polls');
  await waitUntil(() => screen.queryByDisplayValue('Taxi Home'));
  await app.pressEach(storedState, [['Post Poll', {}, 'At least 2 options required']]);
  await write('Option 2', 'Rain on Zinc');
  await app.pressEach(storedState, [
    ['Allow multiple choices', {}],
    [
      'Post Poll',
      { polls: 'Which floor?{0,1}, One more song?{}' },
      '2 active polls',
      'Could not create poll.',
    ],
  ]);
  await pick('Taxi Home', 'Rain on Zinc');
  await app.pressEach(storedState, [
    ['Cast Vote (2)', { polls: 'Which floor?{0,1}, One more song?{1,1}' }, 'Taxi Home, 50%'],
    [
      'Delete poll Which floor? > Delete',
      { polls: 'One more song?{1,1}' },
      '1 active poll',
      'Could not delete this poll.',
    ],
  ]);
  // Only the response is lost. A new poll with another question must not replace the stored one and its
  // votes.
  dropResponses('event_polls', 3);
  await tapThrough('New Poll');
  for (const [field, text] of [
    ['Question', 'Encore?'],
    ['Option 1', 'Yes'],
    ['Option 2', 'No'],
  ])
    await write(field, text);
  await tapThrough('Post Poll');
  await expectVisible('Could not create poll.');
  await expectVisible('2 active polls');
  await expectHidden('Post Poll');
});

test('requests, votes on, marks and removes songs', async () => {
  const host = await app.backend.person('zanele');
  const account = { email: 'sizwe@example.com', password: 'city-lights' };
  const { session } = (await app.backend.guest().auth.signUp(account)).data;
  const me = { id: session!.user.id, token: session!.access_token };
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Yard night',
    event_date: addDays(localDay(), 1),
  });
  await app.backend.insert('event_roles', { event_id, user_id: me.id, role: 'moderator' });
  const storedState = app.row(
    `select string_agg(concat_ws(' ', title, votes, status, dedication), ', ') as songs from event_playlist_tracks`,
  );
  await app.open(me, `/event/${event_id}`);
  await expectVisible('Yard night');
  await tapThrough('Playlist > Request a Song');
  await write('Search for a track...', 'mielie');
  await tapThrough('Mielie Moon');
  await write('Message to the DJ', 'For Gogo');
  await app.pressEach(storedState, [
    ['Send request', { songs: 'Mielie Moon 0 requested For Gogo' }, '💬 “For Gogo”', 'Could not add track.'],
    [
      'Vote for Mielie Moon',
      { songs: 'Mielie Moon 1 requested For Gogo' },
      'Vote for Mielie Moon, 1 vote',
      'Vote failed.',
    ],
    [
      'Mark as played',
      { songs: 'Mielie Moon 1 played For Gogo' },
      'Mark as not played',
      'Could not mark this song.',
    ],
    ['Mark as not played', { songs: 'Mielie Moon 1 requested For Gogo' }, 'Mark as played'],
    ['Remove Mielie Moon', { songs: null }, 'No requests yet.', 'Could not remove this song.'],
  ]);
});

test('removes all songs or polls of one user at once', async () => {
  const [me, troll] = await app.people('lindiwe', 'mandla');
  const event_id = await app.backend.insert('events', {
    author_id: me.id,
    title: 'Stoep night',
    event_date: addDays(localDay(), 1),
    schedule: JSON.stringify([{ time: '20:00', title: 'Doors' }]),
  });
  const playlist_id = await app.backend.insert('event_playlists', { event_id });
  for (const title of ['Mielie Moon', 'Taxi Home', 'Rain on Zinc']) {
    const song = { playlist_id, track_id: title, title, added_by: troll.id, dedication: 'I know your car' };
    await app.backend.insert('event_playlist_tracks', song);
  }
  for (const question of ['Who is fat?', 'Who is ugly?'])
    await app.backend.insert('event_polls', {
      event_id,
      author_id: troll.id,
      question,
      options: '["A", "B"]',
    });
  const storedState = app.row(
    `select (select count(*)::int from event_playlist_tracks where playlist_id = $2) as songs,
      (select count(*)::int from event_polls where event_id = $1) as polls`,
    event_id,
    playlist_id,
  );
  await app.open(me, `/event/${event_id}`);
  await expectVisible('Who is fat?');
  await app.pressEach(storedState, [
    ['Delete poll Who is fat? > Remove all from this person > Remove all', { polls: 0 }],
  ]);
  await expectHidden('Who is ugly?');
  await tapThrough('Playlist');
  await expectVisible('Vote for Taxi Home');
  await app.pressEach(storedState, [
    ['Remove Taxi Home > Remove this song', { songs: 2 }],
    ['Remove Mielie Moon > Remove all from this person > Remove all', { songs: 0 }, 'No requests yet.'],
  ]);
});
