import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { addEvent, addFollow, block, daysAhead, unwrap } from './helpers';
import { createLeakFinder } from './leakFinder';

/** Tests that users see others at places and in plans only if they can be seen there themselves. */

let backend: TestBackend;
let host: Person;

const HOUR = 3_600_000;
const ago = (hours: number) => new Date(Date.now() - hours * HOUR);
const setMode = ({ id }: Person, mode: string, hasBeacon = false) =>
  backend.sql('update profiles set identity_mode = $2, is_beacon_active = $3 where id = $1', [
    id,
    mode,
    hasBeacon,
  ]);
const befriend = (a: Person, b: Person) => Promise.all([addFollow(backend, a, b), addFollow(backend, b, a)]);

/** Adds an event that began yesterday and is still on. */
const addFestival = (place: object) =>
  addEvent(backend, host, {
    event_date: daysAhead(-1),
    event_time: '00:00',
    end_date: daysAhead(1),
    end_time: '23:00',
    ...place,
  });

beforeAll(async () => {
  backend = await startBackend();
  host = await backend.person('host');
}, 60_000);
afterAll(() => backend?.stop());

test("hides a user's plans and visits from a follower who turns Incognito", async () => {
  const [goer, follower, friend] = await backend.people('jazz_goer', 'jazz_follower', 'jazz_friend');
  await Promise.all([addFollow(backend, follower, goer), befriend(friend, goer)]);
  const tonight = await addFestival({ venue_name: 'Cellar', address: '7 Long Street' });
  const tomorrow = await addEvent(backend, host, { event_date: daysAhead(1), address: '9 Kloof Street' });
  const findLeaks = await createLeakFinder(backend, [goer.id, goer.username], {
    p_event_id: tonight,
    p_event_ids: [tonight, tomorrow],
    p_user_ids: [goer.id],
    p_from: ago(4),
    p_to: ago(-1),
  });
  /** Calls everything that takes a user with both ids. Lists sorted by score also change with her visit. */
  const observe = async ({ client, id }: Person) => {
    const found = [
      ...(await findLeaks(client, { p_user: id, p_user_id: id })),
      ...(await findLeaks(client, { p_user: id, p_user_id: goer.id })),
    ];
    return [...new Set(found)].filter((name) => !['suggested_follows', 'feed_people'].includes(name)).sort();
  };
  /** Her follower was at the same event, and was let in there. */
  for (const { id: user_id } of [follower, friend]) {
    await backend.insert('event_rsvps', { event_id: tonight, user_id, status: 'going' });
    await backend.insert('live_checkins', { event_id: tonight, user_id });
    await backend.insert('event_checkins', { event_id: tonight, user_id });
  }
  await setMode(follower, 'celebrity');
  const before = await observe(follower);
  for (const event_id of [tonight, tomorrow])
    await backend.insert('event_rsvps', { event_id, user_id: goer.id, status: 'going' });
  await backend.insert('live_checkins', { event_id: tonight, user_id: goer.id });
  await backend.insert('event_checkins', { event_id: tonight, user_id: goer.id });
  await backend.insert('event_reactions', { event_id: tonight, user_id: goer.id, reaction_key: 'fire' });
  await backend.insert('event_carpools', {
    event_id: tonight,
    driver_id: goer.id,
    seats_available: 3,
    departure_area: 'Obs',
  });

  expect(await observe(follower)).toEqual(before);
  const { out, activity, moves } = await unwrap(follower.client.rpc('feed_people'));
  expect([out.count, activity, moves]).toEqual([0, [], []]);
  const countGoing = async ({ client }: Person) =>
    (await unwrap(client.rpc('crew_going_counts', { p_event_ids: [tomorrow] })))[0].going;
  expect(await countGoing(follower)).toBe(0);

  const lists = [
    ...['crew_activity', 'crew_moves', 'event_attendees', 'event_presence'],
    ...['get_crossed_paths', 'who_was_there', 'event_reactors', 'event_lifts'],
  ];
  await setMode(follower, 'celebrity', true);
  expect(await observe(follower)).toEqual(expect.arrayContaining(lists));
  await setMode(follower, 'public');
  expect(await observe(follower)).toEqual(expect.arrayContaining(lists));
  // A ghost is missing in her list of followers too, but has an alias on guest lists.
  await setMode(follower, 'ghost');
  const seenByGhost = await observe(follower);
  expect(seenByGhost).toContain('event_attendees');
  expect(seenByGhost).not.toContain('crew_moves');
  expect(seenByGhost).not.toContain('crew_activity');
  expect(await countGoing(follower)).toBe(0);
  await setMode(friend, 'celebrity');
  expect(await observe(friend)).toEqual(expect.arrayContaining(lists));
  expect(await countGoing(friend)).toBe(1);
  // The team needs its guest list.
  await setMode(host, 'celebrity');
  expect(await observe(host)).toEqual(expect.arrayContaining(['event_attendees', 'event_presence']));
  await setMode(host, 'public');
});

test("finds only friends near an Incognito user's position", async () => {
  const [viewer, stranger, friend] = await backend.people('near_viewer', 'near_stranger', 'near_friend');
  await befriend(viewer, friend);
  await backend.sql(
    'update profiles set lat = -31, lon = 24, is_online = true, last_active_at = now() where id = any ($1)',
    [[stranger.id, friend.id]],
  );
  const find = async () =>
    (await unwrap(viewer.client.rpc('get_safe_nearby_ravazu', { u_lat: -31, u_lon: 24, radius_km: 5 })))
      .map(({ username }: any) => username)
      .sort();
  expect(await find()).toEqual(['near_friend', 'near_stranger']);
  await setMode(viewer, 'celebrity');
  expect(await find()).toEqual(['near_friend']);
});

describe('a Touch Down', () => {
  const VENUE = { lat: -26.2, lon: 28.05 };
  /** Returns a position this far north of the venue. */
  const northOf = (km: number) => ({ ...VENUE, lat: VENUE.lat + km / 111.2 });
  const touchDown = async ({ client }: Person, event_id: string, position: object, hoursAgo = 2) => {
    const row = { event_id, ...position, checked_in_at: ago(hoursAgo) };
    await client.from('live_checkins').insert(row).throwOnError();
  };
  const locatedEvents = async ({ id }: Person) =>
    (await backend.sql('select event_id from live_checkins where user_id = $1 and is_located', [id])).map(
      ({ event_id }) => event_id as string,
    );

  test.each([
    ['in two cities at once', 1260, 0, false],
    ['in two places at once', 1, 0, false],
    ['at two stages of a venue at once', 0.1, 0, true],
    ['60 km away after 20 minutes', 60, 1 / 3, false],
    ['60 km away after 40 minutes', 60, 2 / 3, true],
    ['60 km away 20 minutes earlier, sent late', 60, -1 / 3, false],
  ])('%s counts as a visit: %p km, %p h, %p', async (_, km, hours, isCounted) => {
    const visitor = await backend.person(`traveller_${Math.random().toString(36).slice(2, 10)}`);
    const [first, second] = [await addFestival(VENUE), await addFestival(northOf(km))];
    await touchDown(visitor, first, VENUE);
    await touchDown(visitor, second, northOf(km), 2 - hours);
    expect(await locatedEvents(visitor)).toEqual(isCounted ? [first, second] : [first]);
  });

  test('limits the next ones even after it was deleted', async () => {
    const visitor = await backend.person('quick_leaver');
    const [first, second] = [await addFestival(VENUE), await addFestival(northOf(400))];
    await touchDown(visitor, first, VENUE, 0);
    await visitor.client.from('live_checkins').delete().eq('event_id', first).throwOnError();
    await touchDown(visitor, second, northOf(400), 0);
    expect(await locatedEvents(visitor)).toEqual([]);
    const reason = { p_event_id: second };
    expect(await unwrap(visitor.client.rpc('hidden_names_reason', reason))).toBe('unlocated');
  });

  test('opens the names of two events a day if it arrives late', async () => {
    const visitor = await backend.person('invents_times');
    const places = await Promise.all([0, 1, 2, 3].map((km) => addFestival(northOf(km))));
    for (const [km, id] of places.entries()) await touchDown(visitor, id, northOf(km), km);
    expect(await locatedEvents(visitor)).toEqual(places.slice(0, 3));
  });

  test('without a position counts in one city at a time', async () => {
    const visitor = await backend.person('two_cities');
    const places = [await addFestival({ city: 'Durban' }), await addFestival({ city: 'Polokwane' })];
    for (const id of places) await touchDown(visitor, id, {}, 0);
    expect(await locatedEvents(visitor)).toEqual([places[0]]);
  });

  test('of several at the same moment opens the names of one event', async () => {
    const visitor = await backend.person('everywhere');
    const places = await Promise.all([0, 300, 600, 900].map((km) => addFestival(northOf(km))));
    await Promise.all(places.map((id, index) => touchDown(visitor, id, northOf(index * 300), 0)));
    expect(await locatedEvents(visitor)).toHaveLength(1);
  });
});

test('counts only followers whom the list shows', async () => {
  const [owner, visible, incognito, unlisted, blocked, friend, reader] = await backend.people(
    ...[
      'crew_owner',
      'crew_visible',
      'crew_incognito',
      'crew_unlisted',
      'crew_blocked',
      'crew_friend',
      'crew_reader',
    ],
  );
  for (const follower of [visible, incognito, unlisted, blocked]) await addFollow(backend, follower, owner);
  await befriend(friend, owner);
  await setMode(incognito, 'celebrity');
  await setMode(friend, 'celebrity');
  await backend.sql('update profiles set is_discoverable = false where id = $1', [unlisted.id]);
  await unwrap(block(reader, blocked));
  const countedAndListed = async ({ client }: Person) => {
    const list = await unwrap(client.rpc('follow_list', { p_user_id: owner.id, p_mode: 'followers' }));
    const [ties] = await unwrap(client.rpc('ties_with', { p_user_id: owner.id }));
    const counts = await unwrap(client.rpc('profile_counts', { p_user_id: owner.id }));
    return [list.map(({ username }: any) => username).sort(), ties.followers, counts.followers];
  };
  expect(await countedAndListed(owner)).toEqual([
    ['crew_blocked', 'crew_friend', 'crew_unlisted', 'crew_visible'],
    4,
    4,
  ]);
  expect(await countedAndListed(reader)).toEqual([['crew_visible'], 1, 1]);
});

test('shows strangers only ten minutes after a user has become visible again', async () => {
  const [goer, follower] = await backend.people('open_goer', 'brief_follower');
  await addFollow(backend, follower, goer);
  const tomorrow = await addEvent(backend, host, { event_date: daysAhead(1), address: '9 Kloof Street' });
  await backend.insert('event_rsvps', { event_id: tomorrow, user_id: goer.id, status: 'going' });
  const readPlans = async () => (await unwrap(follower.client.rpc('crew_moves'))).length;
  const become = (identity_mode: string) =>
    follower.client.from('profiles').update({ identity_mode }).eq('id', follower.id).throwOnError();
  expect(await readPlans()).toBe(1);
  for (const mode of ['celebrity', 'ghost']) {
    await become(mode);
    expect(await readPlans()).toBe(0);
    await become('public');
    expect(await readPlans()).toBe(0);
    await backend.sql(`update app.returns_to_public set returned_at = now() - interval '11 minutes'`);
    expect(await readPlans()).toBe(1);
  }
});
