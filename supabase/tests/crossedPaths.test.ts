/*
 * Checks what users can learn about each other's presence at events, through visitor searches,
 * crossed paths, attendee lists and plain table reads. Visits are `live_checkins` rows, inserted
 * by `backend` when their time matters or through a person's own client otherwise. The tests then
 * change profile settings, blocks or follows and read again as another user, comparing the answers
 * before and after. Events and people of different tests share one database, so each test uses its
 * own names and its own events.
 */
import type { Person } from '../../server/testing';
import { addEvent, block } from './helpers';
import { ada, backend, ben, follow, setUpPeople, updateProfile } from './peopleSetup';

setUpPeople();

describe('who_was_there', () => {
  const hour = 3_600_000;
  const ago = (hours: number) => new Date(Date.now() - hours * hour).toISOString();
  // The period ends an hour ago, because users of other tests are at events now.
  const findVisitors = (client: Person['client'], hours = 24, p_venue?: string) =>
    client.rpc('who_was_there', { p_from: ago(hours), p_to: ago(1), p_venue });
  // The mode is stored with the visit, separately from the profile's own `identity_mode`, so a
  // visit can be hidden while its user is public.
  const touchDown = (event_id: string, { id }: Person, hours: number, mode = 'public') =>
    backend.insert('live_checkins', {
      event_id,
      user_id: id,
      checked_in_at: ago(hours),
      identity_mode: mode,
    });

  test('lists each visible user once, with the latest event', async () => {
    const [me, dancer] = [await backend.person('looks_for'), await backend.person('dancer')];
    const createEventAt = (name: string) =>
      backend.insert('events', {
        author_id: ada.id,
        title: 'Night',
        event_date: new Date(),
        venue_name: name,
      });
    // The first name contains `%` and `_`, which are wildcards in SQL's LIKE, so that the searches
    // below can tell whether they are taken literally.
    const [first, second] = [await createEventAt('Old 100%_Foundry'), await createEventAt('Roof')];
    await touchDown(first, dancer, 5);
    await touchDown(second, dancer, 3);
    for (const event of [first, second]) await touchDown(event, me, 4);

    const hidden: [string, Record<string, unknown>][] = [
      ['hides_as_ghost', { identity_mode: 'ghost' }],
      ['hides_as_star', { identity_mode: 'celebrity' }],
      ['not_to_be_found', { is_discoverable: false }],
      ['keeps_places', { share_events: false }],
      ['has_left', { deleted_at: new Date().toISOString() }],
    ];
    for (const [name, how] of hidden) {
      const visitor = await backend.person(name);
      await touchDown(first, visitor, 2);
      // Builds the SET list with placeholders from `$2`, since `$1` is the id: `{ share_events:
      // false }` becomes `share_events = $2`. The profile changes after the visit, so hiding also
      // has to cover visits made earlier.
      const set = Object.keys(how).map((column, index) => `${column} = $${index + 2}`);
      await backend.sql(`update profiles set ${set} where id = $1`, [visitor.id, ...Object.values(how)]);
    }
    // One visitor has a public profile but made this visit as a ghost. The other two cover blocks
    // in both directions.
    const [hidThen, blocking, blocked] = await backend.people('hid_then', 'blocks_me', 'blocked_by_me');
    await touchDown(first, hidThen, 2, 'ghost');
    for (const visitor of [blocking, blocked]) await touchDown(first, visitor, 2);
    await block(blocking, me);
    await block(me, blocked);

    const listVisitors = async (...about: [number?, string?]) =>
      (await findVisitors(me.client, ...about)).data!.map((row: any) => [row.username, row.venue_name]);
    // The dancer was at the first event 5 hours ago and at the second 3 hours ago, so the single
    // row names 'Roof'. Searching for the other venue returns the older visit instead.
    expect(await listVisitors()).toEqual([['dancer', 'Roof']]);
    expect(await listVisitors(24, '100%_fou')).toEqual([['dancer', 'Old 100%_Foundry']]);
    // The search text may be longer than the stored venue name, as in an address, and case doesn't
    // matter.
    expect(await listVisitors(24, 'roof, Johannesburg')).toEqual([['dancer', 'Roof']]);
    // As a wildcard pattern, 'o%y' would match 'Old 100%_Foundry'; taken literally, it matches
    // nothing.
    expect(await listVisitors(24, 'o%y')).toEqual([]);
    // The period now starts 4 hours ago, which leaves out the visit to this venue 5 hours ago.
    expect(await listVisitors(4, 'foundry')).toEqual([]);

    // Sets `age` to 30 each time, so the results show that the range comes from `birth_year`: 25
    // years gives 'twenties', and an unknown year gives null instead of falling back to `age`.
    const ageOf = async (years: number | null) => {
      await backend.sql(
        `update profiles set birth_date = null, age = 30, birth_year = extract(year from now()) - $2::integer where id = $1`,
        [dancer.id, years],
      );
      return (await findVisitors(me.client)).data![0].age_range;
    };
    expect([await ageOf(25), await ageOf(40), await ageOf(71), await ageOf(null)]).toEqual([
      'twenties',
      'forties',
      'fifty_plus',
      null,
    ]);
  });

  test('rejects guests, periods over two days and dates older than 30', async () => {
    expect((await findVisitors(backend.guest())).error?.message).toContain('permission denied');
    // These are a period that is too long, one that ends before it starts, an infinite one and one
    // without dates. `error: {}` requires an error object, so a null error fails the match.
    for (const args of [
      { p_from: ago(24 * 30), p_to: ago(0) },
      { p_from: ago(0), p_to: ago(3) },
      { p_from: '-infinity', p_to: 'infinity' },
      { p_from: null, p_to: null },
    ])
      expect(await ben.client.rpc('who_was_there', args)).toMatchObject({ data: null, error: {} });
    // The period runs from 48.9 hours ago to 1 hour ago, which is 47.9 hours and just within two
    // days.
    expect((await findVisitors(ben.client, 48.9)).error).toBeNull();

    // The number of lookups is limited; otherwise a user's whole past could be read day by day.
    const regular = await backend.person('regular');
    const there = await addEvent(backend, ada);
    await touchDown(there, ben, 0);
    const days = [29, 32, 60];
    // Earlier calls by the same user would otherwise count towards the limit on lookups and could
    // make the loop below fail.
    await backend.sql('delete from app.lookup_log');
    for (const day of days) {
      await backend.sql('delete from live_checkins where user_id = $1', [regular.id]);
      await touchDown(there, regular, day * 24);
      // The two-hour period is centred on the visit, for day 29 from 697 to 695 hours ago. That
      // way the age of the dates decides the outcome, not the length of the period: day 29 finds
      // the visit, while days 32 and 60 get 22023, an invalid parameter value.
      const { data, error } = await ben.client.rpc('who_was_there', {
        p_from: ago(day * 24 + 1),
        p_to: ago(day * 24 - 1),
      });
      expect([day, data?.length, error?.code]).toEqual(
        day < 30 ? [day, 1, undefined] : [day, undefined, '22023'],
      );
    }
  });
});

test('hides crossed paths while either user is hidden', async () => {
  const [user, otherUser] = [await backend.person('crosser'), await backend.person('crossed')];
  const event = await addEvent(backend, ada);
  for (const who of [user, otherUser])
    await who.client.from('live_checkins').insert({ event_id: event, user_id: who.id });
  // Reads the same fact in two ways, as a list and as a count for the pair, because hiding has to
  // apply to both.
  const readCrossings = async () => [
    (await user.client.rpc('get_crossed_paths', { p_user_id: user.id })).data!.length,
    (await user.client.rpc('count_path_crossings', { p_user_a: user.id, p_user_b: otherUser.id })).data,
  ];
  const readings = [await readCrossings()];
  // The changes build on each other. The second step ends ghost mode but stops sharing events, so
  // paths stay hidden; the third shares them again and the crossing returns, which shows that
  // hiding deletes nothing.
  for (const mode of [
    { identity_mode: 'ghost' },
    { identity_mode: 'public', share_events: false },
    { share_events: true },
    { is_discoverable: false },
  ]) {
    await updateProfile(otherUser, mode);
    readings.push(await readCrossings());
  }
  expect(readings).toEqual([
    [1, 1],
    [0, 0],
    [0, 0],
    [1, 1],
    [0, 0],
  ]);
});

test('crossed paths list every place, also events without a venue', async () => {
  const [user, otherUser] = [await backend.person('traveller'), await backend.person('travels_too')];
  const venues = ['Bar', 'Deck', 'Hall', 'Park', 'Yard'];
  for (const venue_name of [...venues, null]) {
    const event_id = await backend.insert('events', {
      ...{ author_id: ada.id, title: 'Zoo braai', event_date: new Date(), venue_name },
    });
    for (const { id: user_id } of [user, otherUser])
      await backend.insert('live_checkins', { event_id, user_id });
  }
  const { data } = await user.client.rpc('get_crossed_paths', { p_user_id: user.id });
  // An event without a venue is listed by its title. The names are in alphabetical order as well
  // as in order of insertion, so the list has to keep that order.
  expect(data![0].venues).toEqual([...venues, 'Zoo braai']);
});

test('finds all attendees of a crowded event, also for Sparks', async () => {
  const me = await backend.person('early_bird');
  const event_id = await addEvent(backend, ada);
  await backend.insert('live_checkins', { event_id, user_id: me.id });
  // PostgreSQL runs an insert in a WITH clause even if the outer query uses none of its rows, so
  // the empty select is enough to create the 130 users.
  await backend.sql(
    `with crowd as (
       insert into auth.users (id, email, raw_user_meta_data)
       select gen_random_uuid(), 'crowd' || n || '@example.com', '{"birth_year": 1990}'
       from generate_series(1, 130) n returning id)
     select from crowd`,
  );
  // Spaces the visits a minute apart, from 1 to 130 minutes ago. The last returned row is thus the
  // earliest visitor, whom a search that stopped at the newest rows would miss.
  const crowd = await backend.sql(
    `insert into live_checkins (event_id, user_id, checked_in_at)
     select $1, id, now() - row_number() over () * interval '1 minute' from auth.users where email like 'crowd%'
     returning user_id`,
    [event_id],
  );
  const crossedPaths = await me.client.rpc('get_crossed_paths', { p_user_id: me.id, p_limit: 200 });
  expect(crossedPaths.data).toHaveLength(130);
  const first = crowd.at(-1).user_id;
  const spark = (ids: string[]) =>
    me.client.rpc('send_spark_notifications', { p_sender_id: me.id, p_recipient_ids: ids });
  // Ben has no check-in at this event, so the Spark reaches nobody. The earliest visitor is
  // reached, which shows that the crowd's size doesn't cut them off.
  expect([(await spark([ben.id])).data, (await spark([first])).data]).toEqual([0, 1]);
});

test('shows the location of a hidden user only to mutual followers', async () => {
  const [hidden, pal, fan, stranger] = await backend.people(
    'invisible',
    'close_pal',
    'one_way_fan',
    'passer_by',
  );
  await Promise.all([follow(hidden, pal), follow(pal, hidden), follow(fan, hidden)]);
  // Both assignments in the update below read the old `event_date`, so the festival runs from
  // three days before that date to one day after it.
  const event_id = await addEvent(backend, ada);
  // The event is a festival on its fourth day.
  await backend.sql(
    'update events set event_date = event_date - 3, end_date = event_date + 1 where id = $1',
    [event_id],
  );
  await backend.insert('event_rsvps', { event_id, user_id: hidden.id, status: 'going' });
  for (const { id } of [hidden, pal, fan, stranger])
    await backend.insert('live_checkins', { event_id, user_id: id });
  await backend.insert('event_checkins', { event_id, user_id: hidden.id });

  const tables = ['event_rsvps', 'live_checkins', 'event_checkins'];
  // Asks every listed source as one person and returns the names of those that reveal the hidden
  // user. The names keep the order of `responses`, so the expected arrays must be put together in
  // that order too: tables, lists, crew, counts, finders.
  const findLeaks = async ({ id, client }: Person) => {
    const hour = 3_600_000;
    const around = { p_from: new Date(Date.now() - hour), p_to: new Date(Date.now() + hour) };
    const pair = { p_user_a: id, p_user_b: hidden.id };
    const responses = {
      ...Object.fromEntries(
        tables.map((table) => [table, client.from(table).select('user_id').eq('user_id', hidden.id)]),
      ),
      event_attendees: client.rpc('event_attendees', { p_event_id: event_id }),
      event_presence: client.rpc('event_presence', { p_event_id: event_id }),
      crew_activity: client.rpc('crew_activity'),
      feed_people: client
        .rpc('feed_people')
        .then(({ data, error }) => ({ data: [data?.out, data?.activity], error })),
      touchdowns: client.rpc('profile_counts', { p_user_id: hidden.id }),
      crossings: client.rpc('count_path_crossings', pair),
      get_crossed_paths: client.rpc('get_crossed_paths', { p_user_id: id }),
      who_was_there: client.rpc('who_was_there', around),
    };
    const leaks: string[] = [];
    for (const [name, response] of Object.entries(responses)) {
      const { data, error } = (await response) as any;
      // A source that fails contains no id and would pass as hiding the user, so errors are ruled
      // out first.
      expect([name, error]).toEqual([name, null]);
      // These two sources return numbers without ids, so a count above zero is what gives the user
      // away. The others are searched for the id.
      const count = name === 'touchdowns' ? data.touchdowns : name === 'crossings' ? data : 0;
      if (count > 0 || JSON.stringify(data).includes(hidden.id)) leaks.push(name);
    }
    return leaks;
  };
  const lists = ['event_attendees', 'event_presence'];
  const crew = ['crew_activity', 'feed_people'];
  const statNames = ['touchdowns', 'crossings'];
  const finders = ['get_crossed_paths', 'who_was_there'];
  const touchDownNotice = () =>
    hidden.client.rpc('send_notification', { p_type: 'checkin', p_subject_id: event_id });
  // Before hiding, even a stranger finds the user in lists, counts and finders, but not by reading
  // the tables. The fan also gets the crew sources, because they follow the user.
  expect(await findLeaks(stranger)).toEqual([...lists, ...statNames, ...finders]);
  expect(await findLeaks(fan)).toEqual([...lists, ...crew, ...statNames, ...finders]);
  const hide = () => updateProfile(hidden, { is_discoverable: false });
  expect(await backend.newsOf(`event:${event_id}`, hide)).toEqual(['guests', 'presence']);
  expect([await findLeaks(stranger), await findLeaks(fan)]).toEqual([[], []]);
  // A mutual follower keeps everything except the two finders, which leave out a hidden user for
  // friends as well. The notice about the Touch Down then reaches nobody, not even this follower.
  expect(await findLeaks(pal)).toEqual([...tables, ...lists, ...crew, ...statNames]);
  expect((await touchDownNotice()).data).toBe(0);
  const { data } = await stranger.client.rpc('event_counts', { p_event_id: event_id });
  // Totals still include the hidden user: they are the one person going and one of the four who
  // are here.
  expect(data).toMatchObject({ going: 1, here: 4 });
});

test('a deleted Touch Down crosses no paths, and paths cross once per event', async () => {
  const [user, otherUser] = [await backend.person('stays_there'), await backend.person('disappears')];
  const [first, second] = [await addEvent(backend, ada), await addEvent(backend, ada)];
  const touchDown = (event_id: string, who: Person) =>
    who.client.from('live_checkins').insert({ event_id, user_id: who.id });
  // Gives one number per person crossed, so `[2]` means one person at two events and `[]` means
  // nobody.
  const crossings = async () =>
    (await user.client.rpc('get_crossed_paths', { p_user_id: user.id })).data!.map(
      (row: any) => row.crossings,
    );
  for (const event of [first, second]) for (const who of [user, otherUser]) await touchDown(event, who);
  const readings = [await crossings()];
  await otherUser.client.from('live_checkins').delete().eq('event_id', second).eq('user_id', otherUser.id);
  readings.push(await crossings());
  await touchDown(second, otherUser);
  readings.push(await crossings());
  await otherUser.client.rpc('panic_disappear');
  await otherUser.client.rpc('undo_panic');
  readings.push(await crossings());
  // Deleting the second visit lowers the count to 1, and returning to the event restores 2 instead
  // of adding a third. After `panic_disappear` nothing is left, and `undo_panic` doesn't bring the
  // crossings back.
  expect(readings).toEqual([[2], [1], [2], []]);
});
