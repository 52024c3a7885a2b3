/*
 * Checks database access rules around an event: who may read carpools and reactions, who may add
 * content, and during which hours. One backend and one host serve all the tests, so rows stay
 * behind and each test makes its own event and people. Setup goes through backend.sql and
 * backend.insert, while the calls under test go through a person's own client. Postgres reports
 * insufficient privilege as 42501, the code expected for most refusals.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';

/** Tests what a stranger can do at a running event through direct calls to the backend. */

let backend: TestBackend;
let host: Person;

const mode = (who: Person, name: string) =>
  backend.sql('update profiles set identity_mode = $2 where id = $1', [who.id, name]);

beforeAll(async () => {
  backend = await startBackend();
  host = await backend.person('host');
}, 60_000);
// If startBackend fails, backend is still undefined here, and the optional call keeps a second
// error from joining the first.
afterAll(() => backend?.stop());

test("hidden carpools can't be read through any table", async () => {
  const [thandi, ex, kid] = await backend.people('thandi', 'ex', 'kid');
  await backend.sql(`update profiles set birth_date = now() - interval '15 years' where id = $1`, [kid.id]);
  await backend.insert('user_blocks', { blocker_id: thandi.id, blocked_id: ex.id });
  await backend.insert('follows', { follower_id: kid.id, following_id: thandi.id });
  const event_id = await backend.insert('events', { author_id: host.id, title: 'Night' });
  // Sent through Thandi's own client, so the mode set at that moment applies. She is public again
  // before anyone reads, so the results depend on the mode at the time of the offer.
  const offer = (departure_area: string) =>
    thandi.client
      .from('event_carpools')
      .insert({ event_id, driver_id: thandi.id, seats_available: 2, departure_area })
      .select('id')
      .single();
  expect((await offer('By name')).error).toBeNull();
  await mode(thandi, 'ghost');
  expect((await offer('In hiding')).error).toBeNull();
  await mode(thandi, 'public');

  // Reads the offers through the event_lifts function and straight from the table. An empty "more"
  // means the table shows nothing beyond what the function lists.
  const read = async ({ client }: Pick<Person, 'client'>) => {
    const [listed, storedRows] = await Promise.all([
      client.rpc('event_lifts', { p_event_id: event_id }),
      client.from('event_carpools').select('departure_area').eq('event_id', event_id),
    ]);
    const areas = ({ data }: any) => data.map((carpool: any) => carpool.departure_area).sort();
    return {
      listed: areas(listed),
      more: areas(storedRows).filter((area: string) => !areas(listed).includes(area)),
    };
  };
  // The ex, whom Thandi blocked, misses the offer under her name but gets the ghost one; for the
  // 15-year-old follower it is the other way round.
  expect(await read(ex)).toEqual({ listed: ['In hiding'], more: [] });
  expect(await read(kid)).toEqual({ listed: ['By name'], more: [] });
  expect(await read(thandi)).toEqual({ listed: ['By name', 'In hiding'], more: [] });
});

test('a reaction given in ghost mode stays anonymous afterwards', async () => {
  const [poster, shy] = await backend.people('poster', 'shy');
  const event_id = await backend.insert('events', { author_id: host.id, title: 'Night' });
  const media_url = poster.file('bar.jpg');
  const moment_id = await backend.insert('event_moments', { event_id, user_id: poster.id, media_url });
  await mode(shy, 'ghost');
  const reaction = { moment_id, user_id: shy.id, emoji: '🔥' };
  expect((await shy.client.from('event_moment_reactions').insert(reaction)).error).toBeNull();
  await mode(shy, 'public');
  const read = (columns: string) =>
    poster.client.from('event_moment_reactions').select(columns).eq('moment_id', moment_id);
  expect((await read('emoji')).data).toEqual([{ emoji: '🔥' }]);
  // The row itself stays readable, but a query that names user_id is refused as a whole.
  expect((await read('user_id')).error?.code).toBe('42501');
});

test("users who can't RSVP can't request, vote, add songs or offer carpools either", async () => {
  const [blocked, kid, fan] = await backend.people('blocked', 'young', 'fan');
  await backend.insert('user_blocks', { blocker_id: host.id, blocked_id: blocked.id });
  await backend.sql(`update profiles set birth_date = now() - interval '15 years' where id = $1`, [kid.id]);
  const event_id = await backend.insert('events', { author_id: host.id, title: 'Club', min_age: 18 });
  const playlist_id = await backend.insert('event_playlists', { event_id });
  const song = { playlist_id, title: 'Song', platform: 'spotify' };
  // This track and the poll, lift and moment below give the attempts real ids, so that a refusal
  // can't come from a missing parent row.
  const track = await backend.insert('event_playlist_tracks', { ...song, track_id: 'a', added_by: fan.id });
  const poll = await backend.insert('event_polls', { event_id, question: 'Q', options: '["a", "b"]' });
  const lift = await backend.insert('event_carpools', {
    event_id,
    driver_id: fan.id,
    seats_available: 2,
    departure_area: 'CBD',
  });
  const moment = await backend.insert('event_moments', {
    event_id,
    user_id: fan.id,
    media_url: fan.file('a.jpg'),
  });
  // Supabase query builders send nothing until they are awaited, so this only prepares the calls;
  // the loop below sends them one at a time.
  const attempts = ({ client, id }: Person) => ({
    line: client.from('event_chat_messages').insert({ event_id, user_id: id, message: 'Hi' }),
    poll: client.from('event_polls').insert({ event_id, author_id: id, question: 'Q', options: ['a', 'b'] }),
    choice: client.rpc('cast_poll_vote', { p_poll_id: poll, p_votes: { a: [id] } }),
    vote: client.rpc('cast_poll_vote', { p_poll_id: poll, p_option_ids: '[0]' }),
    song: client.from('event_playlist_tracks').insert({ ...song, track_id: 'b', added_by: id }),
    songVote: client.rpc('vote_track', { p_track_id: track, p_user_id: id }),
    moment: client.from('event_moments').insert({ event_id, user_id: id, media_url: `${id}` }),
    reaction: client.from('event_moment_reactions').insert({ moment_id: moment, user_id: id, emoji: '🔥' }),
    lift: client
      .from('event_carpools')
      .insert({ event_id, driver_id: id, seats_available: 1, departure_area: 'X' }),
    seat: client.from('event_carpool_requests').insert({ event_id, carpool_id: lift, rider_id: id }),
  });
  // The name is compared along with the code so that a failure shows which call it was. A call
  // that succeeds gives undefined and fails the test too.
  for (const who of [blocked, kid])
    for (const [name, call] of Object.entries(attempts(who)))
      expect([name, (await call).error?.code]).toEqual([name, '42501']);
});

test('accepts moments from two hours before an event until a day after', async () => {
  const guest = await backend.person('early_and_late');
  const hour = 3600_000;
  const post = async (startsIn: number, endsIn: number) => {
    // Date and time are stored without a zone here, so the two added hours write the wall-clock
    // time at UTC+2. At 10:00 UTC, startsIn 1 becomes 13:00, one hour ahead on that clock.
    const at = (hours: number) => new Date(Date.now() + (hours + 2) * hour).toISOString();
    const event_id = await backend.insert('events', {
      ...{ author_id: host.id, title: 'Gig' },
      ...{ event_date: at(startsIn).slice(0, 10), event_time: at(startsIn).slice(11, 16) },
      ...{ end_date: at(endsIn).slice(0, 10), end_time: at(endsIn).slice(11, 16) },
    });
    const moment = { event_id, user_id: guest.id, media_url: guest.file(`${startsIn}.jpg`) };
    return (await guest.client.from('event_moments').insert(moment)).error?.message;
  };
  // A start in 3 hours is too early, in 1 hour fine; an end 23 hours ago is fine, 25 hours ago too
  // late. Each case is an hour off its limit, so the seconds cut from the times don't matter.
  expect([await post(3, 6), await post(1, 6), await post(-27, -23), await post(-29, -25)]).toEqual([
    'permission denied: this event has not begun',
    undefined,
    undefined,
    'permission denied: this event is over',
  ]);
});

test.each([`status = 'cancelled'`, 'deleted_at = now()'])(
  'an event with %s accepts no new content',
  async (change) => {
    // Both cases share one backend, so the length of the change keeps the names apart: me20 for
    // the status, me18 for the deletion.
    const [me, driver] = await Promise.all(
      ['me', 'driver'].map((name) => backend.person(`${name}${change.length}`)),
    );
    const event_id = await backend.insert('events', { author_id: host.id, title: 'Off' });
    const seats = { event_id, seats_available: 2, departure_area: 'CBD' };
    // Carpool and playlist must be created before the event is called off, so that the request and
    // the track have a parent to refer to.
    const carpool_id = await backend.insert('event_carpools', { ...seats, driver_id: driver.id });
    const playlist_id = await backend.insert('event_playlists', { event_id });
    await backend.sql(`update events set ${change} where id = $1`, [event_id]);
    for (const [table, row] of Object.entries<Record<string, unknown>>({
      event_polls: { event_id, author_id: me.id, question: 'Q', options: ['a', 'b'] },
      event_moments: { event_id, user_id: me.id, media_url: me.file('a.jpg') },
      event_carpools: { ...seats, driver_id: me.id },
      event_carpool_requests: { event_id, carpool_id, rider_id: me.id },
      event_playlist_tracks: { playlist_id, track_id: 'a', title: 'Song', added_by: me.id },
    }))
      expect([table, (await me.client.from(table).insert(row)).error?.message]).toEqual([
        table,
        'permission denied: this event was called off',
      ]);
  },
);
