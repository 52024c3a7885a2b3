/*
 * Looks at one shared backend through the clients of different people and compares what each of
 * them is shown. Each test creates its own people, arranges rows through their clients or directly
 * in the database, and then reads as friend, one-way follower, stranger or signed-out guest. Time
 * passes by moving stored dates back, after which the jobs run where a test needs them. Broad
 * checks hand a name, an id or a changed value to the leak finder, which lists the tables and
 * functions that return it. Nothing here resets the database between tests, so usernames and some
 * titles have to stay unique across the tests.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { addEvent, addFollow, daysAhead, unwrap } from './helpers';
import { createLeakFinder } from './leakFinder';

/**
 * Tests what users can find out by combining allowed calls: where others live, go or were, and who is hidden.
 */

type Client = Person['client'];

/**
 * Both are set once before the first test and shared by all. The host owns most events, so the
 * host also stands for the team that may read the guest lists. A test that needs a person without
 * such access has to create one.
 */
let backend: TestBackend;
let host: Person;

/**
 * Goes through the person's own client, so the update meets the same database rules as one sent by
 * the app. A refused update rejects the promise instead of returning an error that nobody reads.
 * The request is sent only when the result is awaited.
 */
const change = (who: Person, values: Record<string, unknown>) =>
  who.client.from('profiles').update(values).eq('id', who.id).throwOnError();

const HOUR = 3_600_000;
/**
 * Negative hours give a time in the future: ago(-1) is one hour from now, which several tests use
 * as the end of a range that has to include the present.
 */
const ago = (hours: number) => new Date(Date.now() - hours * HOUR);

/** Adds an ended visit, which gives access to the list of attendees without changing the counts. */
const visitEarlier = (event_id: string, { id }: Person) =>
  backend.insert('live_checkins', { event_id, user_id: id, checked_in_at: ago(7) });

/** Runs the jobs twice: a presence signal sent before the first run is deleted only by the second. */
const jobs = () => backend.runJobs().then(() => backend.runJobs());

beforeAll(async () => {
  backend = await startBackend();
  host = await backend.person('host');
}, 60_000);
// If the start fails, the variable is still undefined. The optional call then keeps a second error
// from covering the first.
afterAll(() => backend?.stop());

describe('distances', () => {
  // Returns the unsent request with both data and error, so that callers can either unwrap the
  // rows or examine a refusal. The position is the one that the caller claims, not one stored in
  // their profile.
  const around = (who: Person, u_lat: number, u_lon: number, radius_km = 5) =>
    who.client.rpc('get_safe_nearby_ravazu', { u_lat, u_lon, radius_km });

  test('are calculated from grid cells of about 5 km', async () => {
    const [me, nearUser, farUser] = await backend.people('walker', 'near_one', 'far_one');
    const active = { is_online: true };
    await change(nearUser, { lat: -29.851, lon: 31.02, ...active });
    await change(farUser, { lat: -29.94, lon: 31.02, ...active });
    const seen = async (lat: number, lon: number, radius?: number) =>
      (await unwrap(around(me, lat, lon, radius))).map((row: any) => [row.username, row.distance_km]);
    // A set keeps identical answers once. The loops make 3 * 3 * 2 = 18 searches from the square
    // between -29.875 and -29.825 and between 30.975 and 31.025. If a single one differed in names
    // or distance, the set would have a second entry, and comparing such answers would narrow down
    // where the user is.
    const responses = new Set<string>();
    // Search from all over one grid cell, with different radii.
    for (const lat of [-29.874, -29.85, -29.8261])
      for (const lon of [30.976, 31.02, 31.0249])
        for (const radius of [0.1, 5]) responses.add(JSON.stringify(await seen(lat, lon, radius)));
    // Even a radius of 0.1 km from the far corner returns the user at 5 km. So neither the radius
    // nor the distance tells how close the searcher is within the cell.
    expect([...responses]).toEqual(['[["near_one",5]]']);
    // The second user is 0.09 degrees of latitude, about 10 km, from this starting point, but is
    // listed at 15 km. Both distances are multiples of 5.
    expect(await seen(-29.85, 31, 20)).toEqual([
      ['near_one', 5],
      ['far_one', 15],
    ]);
    expect((await unwrap(around(me, -29.85, 31)))[0]).not.toHaveProperty('lat');

    // Users in the same grid cell are always found together; otherwise the edge of the radius would locate
    // them.
    await change(farUser, { lat: -29.829, lon: 30.981 });
    // Both users are now in the square around -29.85, 31. The starting points are a whole turn of
    // 360 degrees away, first in longitude, then in latitude, and the radii end just short of that
    // span at 111 km a degree. Degrees of longitude shrink with the cosine of the latitude:
    // (359.999 * 0.8673 - 0.05) * 111 is about 34,650 km. A limit applied to exact positions could
    // include one user and omit the other.
    const edge = (359.999 * Math.cos((29.85 * Math.PI) / 180) - 0.05) * 111;
    for (const [lat, lon, radius] of [
      [-29.85, 31.02 - 360, edge],
      [-29.85 - 360, 31.02, 359.95 * 111],
    ])
      expect(await seen(lat, lon, radius)).toHaveLength(2);
  });

  test("aren't shown for users inactive for a day", async () => {
    const [me, regular] = await backend.people('neighbour', 'traveller');
    await change(regular, { lat: -28, lon: 25, is_online: true });
    // The place is hundreds of kilometres from the users of the previous test, so the count
    // concerns only this traveller. The 1 before the change proves that the later 0 comes from the
    // inactivity and not from a wrong position.
    const countFound = async () => (await unwrap(around(me, -28, 25))).length;
    expect(await countFound()).toBe(1);
    await backend.sql(
      `update profiles set is_online = false, last_active_at = now() - interval '25 hours' where id = $1`,
      [regular.id],
    );
    expect(await countFound()).toBe(0);
  });

  test('can be searched around ten places a day, any number of times each', async () => {
    const me = await backend.person('mapper');
    // Steps of 0.05 degrees are as wide as a grid cell, so every index is a new place for the
    // quota. Smaller steps could fall into the same cell and count once.
    const street = (at: number) => around(me, -26 + at * 0.05, 28);
    // Send the requests at the same time, as an attacker would.
    const responses = await Promise.all(Array.from({ length: 30 }, (_, index) => street(index)));
    // Exactly ten have to succeed although all thirty run together. A quota that reads its count
    // before it locks or writes it would let more through.
    expect(responses.filter(({ error }) => !error)).toHaveLength(10);
    expect(responses.find(({ error }) => error)!.error?.message).toBe(
      'permission denied: people are found around ten places a day',
    );
    // Which ten requests win is not determined, so the test looks up one that did. Asking for that
    // place again has to work with the quota used up, because a known place costs nothing.
    const known = responses.findIndex(({ error }) => !error);
    expect((await street(known)).error).toBeNull();
    // Moves the start of the quota period back instead of waiting for a day. The index 99 below is
    // a place that was not among the thirty, so it succeeds only if the quota has really started
    // again.
    await backend.sql(`update app.lookup_log set since = since - interval '1 day' where user_id = $1`, [
      me.id,
    ]);
    expect((await street(99)).error).toBeNull();
    expect(
      (await backend.guest().rpc('get_safe_nearby_ravazu', { u_lat: 0, u_lon: 0, radius_km: 5 })).error,
    ).toBeTruthy();
  });
});

describe('visits', () => {
  // The order matters: tablesOf reports names in this order and the tests compare whole arrays. A
  // new table also has to be filled by goOut or by the database itself, because the goer is
  // expected to see a row in each.
  const TABLES = ['event_rsvps', 'live_checkins', 'event_checkins', 'event_stamps', 'event_crowd_votes'];
  const tablesOf = async (client: Client, { id }: Person) => {
    const observed: string[] = [];
    for (const table of TABLES) {
      // Ignores the error on purpose of the comparison: a refused read and an empty result both
      // mean that this reader learns nothing from the table.
      const { data } = await client.from(table).select('*').eq('user_id', id);
      if (data?.length) observed.push(table);
    }
    return observed;
  };
  // Adds no row to event_stamps, yet the goer is expected to find one there afterwards. The
  // database therefore has to create the stamp as a result of these inserts.
  const goOut = async ({ id }: Person, event_id: string) => {
    await backend.insert('event_rsvps', { event_id, user_id: id, status: 'going' });
    await backend.insert('live_checkins', { event_id, user_id: id });
    await backend.insert('event_checkins', { event_id, user_id: id });
    await backend.insert('event_crowd_votes', { event_id, user_id: id, level: 2 });
  };

  test('are readable by friends and the team, in ghost mode by no friend', async () => {
    // A friend is someone who follows and is followed back. The fan follows without being
    // followed, so the fan must get the same empty result as the stranger.
    const [goer, friend, fan, stranger] = await backend.people(
      'goer',
      'goers_friend',
      'goers_fan',
      'stranger',
    );
    await Promise.all([
      addFollow(backend, goer, friend),
      addFollow(backend, friend, goer),
      addFollow(backend, fan, goer),
    ]);
    await goOut(goer, await addEvent(backend, host));
    // Friends and the host read these three tables only. The stamp and the crowd vote stay with
    // the goer, whose own entry in the loop expects all five.
    const rows = ['event_rsvps', 'live_checkins', 'event_checkins'];
    for (const [who, observed] of [
      [goer, TABLES],
      [friend, rows],
      [host, rows],
      [fan, []],
      [stranger, []],
    ] as const)
      expect(await tablesOf(who.client, goer)).toEqual(observed);
    expect(await tablesOf(backend.guest(), goer)).toEqual([]);

    const counts = () => unwrap(friend.client.rpc('profile_counts', { p_user_id: goer.id }));
    // Taken before the ghost evening and compared after the goer is public again. The visit and
    // the vibe must not be added later, because a count that rises on leaving ghost mode would
    // tell friends about the hidden evening.
    const before = await counts();
    await change(goer, { identity_mode: 'ghost' });
    const quiet = await addEvent(backend, host);
    await goOut(goer, quiet);
    await backend.insert('event_vibes', { event_id: quiet, user_id: goer.id });
    await change(goer, { identity_mode: 'public' });
    expect(await counts()).toEqual(before);
    // Reads the rows while the goer is public. What counts is the mode at the time of the visit,
    // so the earlier event stays hidden although the goer's other visits are readable.
    const seen = await unwrap(friend.client.from('event_rsvps').select('event_id').eq('user_id', goer.id));
    expect(seen.map((row: any) => row.event_id)).not.toContain(quiet);
  });

  test('a guest who hides before check-in stays hidden afterwards', async () => {
    // Two guests take the same steps except for hiding. The open one shows that the friend can
    // read a check-in at all, so that the missing row of the other one has a meaning.
    const [open, hider, friend] = await backend.people('door_open', 'door_hider', 'door_friend');
    const event_id = await addEvent(backend, host, { event_time: '00:00' });
    for (const guest of [open, hider]) {
      await Promise.all([addFollow(backend, guest, friend), addFollow(backend, friend, guest)]);
      await unwrap(guest.client.from('event_rsvps').insert({ event_id, user_id: guest.id, status: 'going' }));
    }
    // Comes after the RSVP and before the check-in. The row that the host adds next is new, so
    // hiding the rows that existed at this moment would not be enough.
    await unwrap(hider.client.rpc('panic_disappear'));
    for (const { id, username } of [open, hider])
      await unwrap(
        host.client.rpc('check_in_attendee', { p_id: id, p_event_id: event_id, p_text: username }),
      );
    // Ends the hiding before anything is read. From here on only what was recorded with the
    // check-in itself can keep it from the friend.
    await unwrap(hider.client.rpc('undo_panic'));

    const arrived = await unwrap(
      friend.client.from('event_checkins').select('user_id').eq('event_id', event_id),
    );
    expect(arrived).toEqual([{ user_id: open.id }]);
    // Passports show a visit from the next day on.
    await backend.sql('update events set event_date = event_date - 2 where id = $1', [event_id]);
    // The stamps need an older date as well as the event. With only one of them moved, the open
    // guest's stamp might not count as past, and the control value of 1 below could fail.
    await backend.sql(`update event_stamps set created_at = now() - interval '2 days' where event_id = $1`, [
      event_id,
    ]);
    const stamps = async (reader: Person, { id }: Person) =>
      (await unwrap(reader.client.rpc('passport', { p_user_id: id }))).length;
    // The friend sees one stamp of the open guest and none of the hider, while the hider still has
    // their own. Hiding takes the visit from others without deleting it.
    expect([await stamps(friend, open), await stamps(friend, hider), await stamps(hider, hider)]).toEqual([
      1, 0, 1,
    ]);
  });

  test("strangers can't subscribe to a certain user's arrivals", async () => {
    const [prey, friend, stalker] = await backend.people('prey', 'preys_friend', 'stalker');
    await Promise.all([
      addFollow(backend, prey, friend),
      addFollow(backend, friend, prey),
      addFollow(backend, stalker, prey),
    ]);
    const event_id = await addEvent(backend, host);
    const received: string[] = [];
    // The subscriptions are made one after the other, and each waits for SUBSCRIBED. An arrival
    // inserted earlier could be missed by a listener that is not ready, and the stalker would then
    // pass the test for the wrong reason. The stalker's subscription itself is accepted; it just
    // must not deliver anything.
    for (const [name, who] of Object.entries({ friend, stalker }))
      await new Promise((resolve) =>
        who.client
          .channel(`arrivals_${name}`)
          .on(
            'postgres_changes',
            { event: '*', schema: 'public', table: 'live_checkins', filter: `user_id=eq.${prey.id}` },
            () => received.push(name),
          )
          .subscribe((status) => status === 'SUBSCRIBED' && resolve(status)),
      );
    // Wait until the friend has received both: by then the stalker would have received the first.
    for (const id of [event_id, await addEvent(backend, host)])
      await unwrap(prey.client.from('live_checkins').insert({ event_id: id, user_id: prey.id }));
    // Checks every 20 ms. If the friend never receives both arrivals, the loop doesn't end by
    // itself and the test fails by its timeout.
    while (received.filter((name) => name === 'friend').length < 2)
      await new Promise((next) => setTimeout(next, 20));
    expect(received).not.toContain('stalker');
  });

  test('a Passport shows others title and place from the next day on', async () => {
    const [collector, reader, stranger] = await backend.people(
      'collector',
      'passport_reader',
      'passport_stranger',
    );
    await Promise.all([addFollow(backend, collector, reader), addFollow(backend, reader, collector)]);
    // Adds an event and the matching stamp. A negative number of days is in the past: stamp(-2)
    // gives an event two days ago and a stamp from ago(48.1), which is 48 hours and 6 minutes ago.
    // The extra row can override event columns such as end_date, but never the stamp.
    const stamp = async (days: number, row: object = {}) => {
      const event_id = await addEvent(backend, host, {
        event_date: daysAhead(days),
        title: `Night ${days}`,
        venue_name: 'Hall',
        ...row,
      });
      await backend.insert('event_stamps', {
        user_id: collector.id,
        event_id,
        title: `Night ${days}`,
        venue_name: 'Hall',
        created_at: ago(-24 * days + 0.1),
      });
    };
    await stamp(0);
    await stamp(-2);
    await stamp(-3, { end_date: daysAhead(1) }); // a festival that is still running
    await stamp(-20, { end_date: daysAhead(60) }); // a long exhibition
    const read = (client: Client) => client.rpc('passport', { p_user_id: collector.id });
    // The lists are compared exactly, so this is also the complete set of fields that others may
    // get. A date or an event id in the answer would fail the comparison.
    const shownStamp = { id: expect.any(String), venue_name: 'Hall', stamp_color: null, stamp_icon: null };
    // Of the four nights, today's is too recent and the one that began three days ago runs until
    // tomorrow. The exhibition is shown although it runs for another 60 days; otherwise a visit to
    // it would stay hidden for months. The order, latest first, is part of the expectation.
    expect(await unwrap(read(reader.client))).toEqual([
      { ...shownStamp, title: 'Night -2' },
      { ...shownStamp, title: 'Night -20' },
    ]);
    expect(await unwrap(read(collector.client))).toHaveLength(4);
    // Strangers see only events that they attended too.
    expect(await unwrap(read(stranger.client))).toEqual([]);
    // The title is used by no other test, so it identifies the event. A visit by the stranger to
    // this one event must reveal this one stamp and not the rest of the Passport.
    const [{ id: shared }] = await backend.sql(`select id from events where title = 'Night -2'`);
    await backend.insert('live_checkins', { event_id: shared, user_id: stranger.id, checked_in_at: ago(48) });
    expect(await unwrap(read(stranger.client))).toEqual([{ ...shownStamp, title: 'Night -2' }]);
    expect((await read(backend.guest())).error).toBeTruthy();
    // The Passport shows the event's current place, so that a host can remove their home address later.
    await backend.sql(`update events set title = 'Braai', venue_name = 'At mine' where title = 'Night -2'`);
    expect((await unwrap(read(reader.client)))[0]).toEqual({
      ...shownStamp,
      title: 'Braai',
      venue_name: 'At mine',
    });
    // The setting applies when the Passport is read. It hides stamps that were collected while
    // sharing was on, and switching it on again brings them back.
    await change(collector, { share_events: false });
    expect(await unwrap(read(reader.client))).toEqual([]);
    await change(collector, { share_events: true });
    const [{ id: event_id }] = await backend.sql(`select id from events where title = 'Braai'`);
    // The reel holds its own copy of the title. The check after the deletion makes sure that this
    // copy doesn't outlive the event for other readers.
    const clip = { user_id: collector.id, event_id, event_title: 'Braai', media_url: 'clip' };
    const reel = await backend.insert('reels', clip);
    // After the events are deleted with the host's account, others see neither the titles nor the visits.
    await backend.sql(`delete from events where title in ('Braai', 'Night -20')`);
    expect(await unwrap(read(reader.client))).toEqual([]);
    expect(await unwrap(reader.client.from('reels').select('event_title').eq('id', reel))).toEqual([
      { event_title: null },
    ]);
    // The collector keeps the title that was stored with the stamp, which is still Night -2. The
    // later title Braai existed only on the event and went with it.
    expect((await unwrap(read(collector.client))).map(({ title }: any) => title)).toContain('Night -2');
  });

  test('followers see no events that ended two days ago', async () => {
    const [regular, follower] = await backend.people('regular', 'new_follower');
    await addFollow(backend, follower, regular);
    // Promise.all keeps the order of the days, so the first three ids are the events in three
    // days, today and yesterday. The checks below depend on that order.
    const nights = await Promise.all(
      [3, 0, -1, -2, -30].map((days) => addEvent(backend, host, { event_date: daysAhead(days) })),
    );
    for (const event_id of nights) {
      await goOut(regular, event_id);
      await backend.insert('event_vibes', { event_id, user_id: regular.id });
    }
    // The high limit keeps the feed from cutting off old events, which would make them look
    // hidden. Each event causes several activities, so their ids are collected in a set and both
    // sides are sorted before the comparison.
    const activities = await unwrap(follower.client.rpc('crew_activity', { p_limit: 500 }));
    const observed = new Set(activities.map((activity: any) => activity.event?.id));
    expect([...observed].sort()).toEqual(nights.slice(0, 3).sort());
    // Returns one row for each requested id in the same order. An old event gets a 0 instead of
    // being left out, so the positions still match the nights.
    const counts = await unwrap(follower.client.rpc('crew_going_counts', { p_event_ids: nights }));
    expect(counts.map((row: any) => row.going)).toEqual([1, 1, 1, 0, 0]);
    // With "Share events" off, likes are hidden too: the feed shows them as "vibed at".
    await change(regular, { share_events: false });
    expect(await unwrap(follower.client.rpc('crew_activity'))).toEqual([]);
  });

  test('searches for people cover three nights a day, which end in the morning', async () => {
    const detective = await backend.person('detective');
    const ask = (from: Date, to: Date) =>
      detective.client.rpc('who_was_there', { p_from: from.toISOString(), p_to: to.toISOString() });
    /** Returns 9 pm in South Africa, the given number of days ago. */
    const nine = (days: number) => new Date(`${daysAhead(-days)}T19:00:00Z`);
    // Covers 9 pm to 3 am, so each night touches two dates. The nights 4, 3 and 2 days ago touch
    // four dates together. If the quota counted dates instead of nights that end in the morning,
    // the allowed searches below would already exceed three.
    const night = (days: number) => ask(nine(days), new Date(nine(days).getTime() + 6 * HOUR));
    // The second round repeats the same nights and must stay free, as a repeated place does in the
    // search for people nearby.
    for (const days of [2, 3, 4, 2, 3, 4]) expect((await night(days)).error).toBeNull();
    expect((await night(5)).error?.message).toBe('permission denied: people are found on three nights a day');
    await backend.sql(`update app.lookup_log set since = since - interval '1 day' where user_id = $1`, [
      detective.id,
    ]);
    // A single search can use up the whole quota: from the evening nine days ago to the one seven
    // days ago are three nights. The next search for one more night is then refused, so a long
    // range is no way around the limit.
    expect((await ask(nine(9), nine(7))).error).toBeNull();
    expect((await night(5)).error).toBeTruthy();
  });

  test('a Touch Down shows its user only to friends, team and attendees', async () => {
    const [goer, newcomer, fan, friend, guest] = await backend.people(
      ...['cafe_goer', 'cafe_newcomer', 'cafe_fan', 'cafe_friend', 'cafe_guest'],
    );
    await Promise.all([
      addFollow(backend, fan, goer),
      addFollow(backend, friend, goer),
      addFollow(backend, goer, friend),
    ]);
    const location = { venue_name: 'Café Zest', lat: -33.9, lon: 18.4 };
    const event_id = await addEvent(backend, host, location);
    // Searches for the username and the id, because some answers contain only one of them. The
    // parameters are given by name for all functions together, and each call below adds the id of
    // the person who asks.
    const ask = await createLeakFinder(backend, ['cafe_goer', goer.id], {
      p_event_id: event_id,
      p_event_ids: [event_id],
      p_from: ago(4),
      p_to: ago(-1),
      p_venue: location.venue_name,
      p_user_id: goer.id,
    });
    // Ignore lists ordered by the score, which a Touch Down raises.
    const observed = async ({ client, id }: Person) =>
      (await ask(client, { p_user: id })).filter(
        (name) => !['suggested_follows', 'feed_people'].includes(name),
      );
    const outsiders = [newcomer, fan];
    // The goer has a public profile, so outsiders find the name in some places anyway. The test
    // therefore compares with this earlier result instead of expecting an empty list.
    const before = await Promise.all(outsiders.map(observed));
    await backend.insert('event_rsvps', { event_id, user_id: goer.id, status: 'going' });
    await backend.insert('event_checkins', { event_id, user_id: goer.id });
    // Removes the RSVP before the Touch Down, which leaves a check-in and a visit without an
    // announcement. The outsiders must not learn of the goer through any of these steps.
    await backend.sql('delete from event_rsvps where user_id = $1', [goer.id]);
    await backend.insert('live_checkins', { event_id, user_id: goer.id });
    await visitEarlier(event_id, guest);
    expect(await Promise.all(outsiders.map(observed))).toEqual(before);
    // The score list in this answer may change, which is why the function is ignored above. These
    // two parts are about being out, so they are examined separately.
    const { out, activity } = await unwrap(fan.client.rpc('feed_people'));
    expect(JSON.stringify([out, activity])).not.toContain(goer.id);
    const counts = await unwrap(newcomer.client.rpc('event_counts', { p_event_id: event_id }));
    // The number is public while the name is not. It is 1 for the goer; the guest's visit has
    // ended and doesn't count.
    expect(counts.here).toBe(1);

    const lists = expect.arrayContaining(['event_presence', 'who_was_there']);
    // Friend, earlier attendee and host each have a different reason for access, and each must
    // find the goer. This also proves that the finder would have noticed the name for the
    // outsiders.
    for (const insider of [friend, guest, host]) expect(await observed(insider)).toEqual(lists);
    // A new account can't add visits to events that ended before it was created.
    const over = await addEvent(backend, host, {
      event_date: daysAhead(-1),
      event_time: '18:00',
      end_time: '22:00',
    });
    // Gives the ended event a visitor worth finding. If the newcomer could add a visit there with
    // an old time, they would become an attendee and get the list.
    await backend.insert('live_checkins', { event_id: over, user_id: goer.id, checked_in_at: ago(20) });
    const lateTouchdown = { event_id: over, checked_in_at: ago(20) };
    expect((await newcomer.client.from('live_checkins').insert(lateTouchdown)).error?.message).toMatch(
      /over/,
    );

    // Deleting the Touch Down removes it from friends' feeds.
    const quick = await backend.person('cafe_quick');
    await Promise.all([addFollow(backend, friend, quick), addFollow(backend, quick, friend)]);
    // Counts rows in the friend's feed for this one actor. The 1 after the Touch Down is needed,
    // because a feed that never received it would also show 0 after the deletion.
    const readActivity = async () =>
      (await unwrap(friend.client.from('activity_feed').select('action_type').eq('actor_id', quick.id)))
        .length;
    await unwrap(quick.client.from('live_checkins').insert({ event_id, lat: -33.9, lon: 18.4 }));
    expect(await readActivity()).toBe(1);
    await unwrap(quick.client.from('live_checkins').delete().eq('event_id', event_id));
    expect(await readActivity()).toBe(0);

    // Attendees of the same event can find each other later.
    const span = { p_from: ago(2), p_to: ago(-1) };
    // The range starts two hours ago, while the guest's own visit was seven hours ago. Attending
    // the same event is enough; the two visits need not overlap. The match requires exactly one
    // entry, so the guest isn't listed as their own find.
    expect(await unwrap(guest.client.rpc('who_was_there', span))).toMatchObject([{ id: goer.id }]);
    expect(await unwrap(newcomer.client.rpc('who_was_there', span))).toEqual([]);
  });

  test("a Touch Down without a position doesn't reveal strangers", async () => {
    const [goer, spy, guest] = await backend.people('bar_goer', 'bar_spy', 'bar_guest');
    const position = { lat: -33.9, lon: 18.4 };
    const bar = { event_time: '00:00', venue_name: 'Bar', ...position };
    const tonight = await addEvent(backend, host, bar);
    await backend.insert('live_checkins', { event_id: tonight, user_id: goer.id });
    const land = ({ client, id }: Person, row: object) =>
      client
        .from('live_checkins')
        .insert({ event_id: tonight, user_id: id, ...row })
        .throwOnError();
    // Asks in four ways whether the goer is named. The last function returns only a number, so a
    // count above zero is replaced by the goer's id and zero stays as it is. All four answers can
    // then be searched for the id alike.
    const isNamed = async ({ client, id }: Person) => {
      const here = await unwrap(client.rpc('event_presence', { p_event_id: tonight }));
      const pastVisitors = await unwrap(client.rpc('who_was_there', { p_from: ago(20), p_to: ago(-1) }));
      const crossed = await unwrap(client.rpc('get_crossed_paths', { p_user_id: id }));
      const times = await unwrap(client.rpc('count_path_crossings', { p_user_a: id, p_user_b: goer.id }));
      return [here, pastVisitors, crossed, times && goer.id].map((observed) =>
        JSON.stringify(observed).includes(goer.id),
      );
    };
    // The spy claims to be located, once when inserting and once by an update. Both requests are
    // accepted without an error but must have no effect, since no position was sent.
    await land(spy, { is_located: true });
    await spy.client.from('live_checkins').update({ is_located: true }).eq('user_id', spy.id).throwOnError();
    expect(await isNamed(spy)).toEqual([false, false, false, false]);
    // The guest sends the position of the bar itself and gets all four answers. The only
    // difference from the spy is this position, so it is what opens them.
    await land(guest, position);
    expect(await isNamed(guest)).toEqual([true, true, true, true]);
  });

  test('strangers see a new number of Touch Downs the next day', async () => {
    const [goer, stranger, friend] = await backend.people('counted_goer', 'counting_one', 'counted_friend');
    await Promise.all([addFollow(backend, friend, goer), addFollow(backend, goer, friend)]);
    const event_id = await addEvent(backend, host);
    await backend.insert('live_checkins', { event_id, user_id: goer.id });
    const seenBy = async ({ client }: Person) =>
      (await unwrap(client.rpc('profile_counts', { p_user_id: goer.id }))).touchdowns;
    // The same visit counts at once for the friend and not yet for the stranger. If a stranger saw
    // the number rise immediately, watching it would tell when the goer is out.
    expect([await seenBy(stranger), await seenBy(friend)]).toEqual([0, 1]);
    await backend.sql(
      `update live_checkins set checked_in_at = now() - interval '1 day' where event_id = $1`,
      [event_id],
    );
    expect(await seenBy(stranger)).toBe(1);
  });

  test('names guests of 60 events an hour, then only counts them', async () => {
    const [goer, reader] = await backend.people('named_goer', 'list_reader');
    const event_id = await addEvent(backend, host);
    await goOut(goer, event_id);
    await visitEarlier(event_id, reader);
    const lists = ['event_attendees', 'event_presence'];
    // Returns the number of rows and whether the goer is named for each list. Keeping the two
    // apart shows that the list stays the same length when the names are withheld.
    const names = async ({ client }: { client: Client }) =>
      Promise.all(
        lists.map(async (list) => {
          const rows = await unwrap(client.rpc(list, { p_event_id: event_id }));
          return [rows.length, JSON.stringify(rows).includes(goer.id)];
        }),
      );
    // Fills the hourly quota with 60 random event ids in one row instead of visiting 60 events.
    // The values follow the order of the columns, so a change to that table has to be repeated
    // here.
    await backend.sql(
      `insert into app.lookup_log select $1, 'guests', now(), array_agg(gen_random_uuid()::text) from generate_series(1, 60)`,
      [reader.id],
    );
    expect(await names(reader)).toEqual([
      [1, false],
      [1, false],
    ]);
    // After the hour the same reader gets the name again. The earlier refusal was therefore due to
    // the quota and not to missing access.
    await backend.sql(`update app.lookup_log set since = since - interval '1 hour' where user_id = $1`, [
      reader.id,
    ]);
    expect(await names(reader)).toEqual([
      [1, true],
      [1, true],
    ]);
    for (const list of lists)
      expect((await backend.guest().rpc(list, { p_event_id: event_id })).error?.message).toContain(
        'permission denied',
      );
    await backend.insert('event_vibes', { event_id, user_id: goer.id });
    await backend.insert('event_reactions', { event_id, user_id: goer.id, reaction_key: 'fire' });
    // A refused read leaves data null, which counts as empty here. Signed-out users get neither
    // rows nor ids from these tables, only the totals checked below.
    for (const table of ['event_vibes', 'event_reactions', ...TABLES])
      expect((await backend.guest().from(table).select('user_id')).data ?? []).toEqual([]);
    expect(await unwrap(backend.guest().rpc('event_counts', { p_event_id: event_id }))).toMatchObject({
      going: 1,
      vibes: 1,
      here: 1,
    });
  });

  test("hidden users can't be tracked among the aliases by time", async () => {
    const [shade, watcher] = await backend.people('turns_ghost', 'watcher');
    const event_id = await addEvent(backend, host);
    await goOut(shade, event_id);
    await visitEarlier(event_id, watcher);
    // Collects the times with fractions of a second from both lists. Such a time is practically
    // unique, so an alias that kept it could be matched with the name seen earlier.
    const hours = async () =>
      JSON.stringify([
        await unwrap(watcher.client.rpc('event_attendees', { p_event_id: event_id })),
        await unwrap(watcher.client.rpc('event_presence', { p_event_id: event_id })),
      ]).match(/\d\d:\d\d:\d\d\.\d+/g);
    const before = await hours();
    await change(shade, { identity_mode: 'ghost' });
    // Before hiding there is one time in each list, so two. Afterwards the match finds none and
    // returns null.
    expect([before?.length, await hours()]).toEqual([2, null]);
  });
});

describe('hidden users', () => {
  const score = async (client: Client, { id }: Person) =>
    (await unwrap(client.from('profiles').select('vibe_score').eq('id', id).maybeSingle()))?.vibe_score;
  /** Returns the score that signed-out users see beside the host's events. */
  const publicScore = async ({ id }: Person) =>
    (await unwrap(backend.guest().from('events').select('profiles(vibe_score)').eq('author_id', id)))[0]
      .profiles?.vibe_score;

  test.each([
    ['as a Ghost', { identity_mode: 'ghost' }],
    ['as a celebrity', { identity_mode: 'celebrity' }],
    ['who does not say where they are', { share_events: false }],
    ['who can’t be found, as all children', { is_discoverable: false }],
  ])("stats of a user %s don't change until the next morning", async (hidingMethod, mode) => {
    // The length of the description makes the username unique: the four cases give 10, 14, 31 and
    // 35. A new case needs a description of another length, or its people clash with existing
    // ones.
    const name = `still_${hidingMethod.length}`;
    const [quiet, reader] = await backend.people(name, `${name}_reader`);
    await addEvent(backend, quiet, { event_date: daysAhead(5) }); // hosts stay discoverable
    await change(quiet, mode);
    // Brings the published figures up to date before the first reading. Otherwise the next run
    // could change them because of the mode or the event above and not because of the evening that
    // is tested.
    await jobs();
    // Reads the figures in five ways, because one that changes at once is enough to show that the
    // user is active. They are compared together, including the whole presence row.
    const seen = async () => [
      await publicScore(quiet),
      await score(reader.client, quiet),
      (await unwrap(reader.client.rpc('shown_profile', { p_user_id: quiet.id })))[0]?.vibe_score,
      await unwrap(reader.client.rpc('profile_counts', { p_user_id: quiet.id })),
      await unwrap(reader.client.from('profile_signals').select('*').eq('user_id', quiet.id)),
    ];
    const before = await seen();
    const event_id = await addEvent(backend, host);
    await unwrap(quiet.client.from('live_checkins').insert({ event_id, user_id: quiet.id }));
    await unwrap(quiet.client.from('event_vibes').insert({ event_id, user_id: quiet.id }));
    await unwrap(quiet.client.rpc('increment_profile_score', { uid: quiet.id, amount: 8 }));
    const ownScore = await unwrap(quiet.client.rpc('recompute_vibe_score', { p_user_id: quiet.id }));
    // An ordinary profile edit writes the same row as the score. It must not carry the new figures
    // into the public ones.
    await change(quiet, { bio: 'New words', updated_at: new Date().toISOString() });
    await jobs();
    // Makes sure that the activities really raised the score. Without a difference, the unchanged
    // public figures would prove nothing.
    expect(ownScore).toBeGreaterThan(Number(before[0]));
    expect(await seen()).toEqual(before);
    // The user sees the current score at once, both when reading the profile and in the answer to
    // an empty update. Only the view of others lags behind.
    expect((await unwrap(quiet.client.rpc('my_profile')))[0].vibe_score).toBe(ownScore);
    expect(
      (await unwrap(quiet.client.rpc('update_profile', { p_user_id: quiet.id, p_updates: {} })))[0],
    ).toMatchObject({
      vibe_score: ownScore,
    });

    // Makes the last run look a day old, so that the job is due again. The earlier jobs call had
    // no visible effect because the figures had already been handled that day.
    await backend.sql(`update app.job_runs set ran_at = ran_at - interval '1 day' where name = 'figures'`);
    await jobs();
    expect(await publicScore(quiet)).toBe(ownScore);
  });

  test("a public user's score follows their activity and can't be written", async () => {
    const open = await backend.person('open_score');
    // The update succeeds, but the three values are dropped silently: the score still reads 0. The
    // next lines set 7 directly in the database, and for a public user that value appears without
    // any job.
    await change(open, { own_score: 900, vibe_score: 900, has_works: true });
    expect(await score(open.client, open)).toBe(0);
    await backend.sql('update profiles set own_score = 7 where id = $1', [open.id]);
    await addEvent(backend, open);
    expect(await publicScore(open)).toBe(7);
  });

  test('the profile list omits undiscoverable users, except for their contacts', async () => {
    // The first five each have a different tie to the hidden user: a shared crew, mutual follows,
    // a message received, a guest at their event, a member in their club. The fan's one-way follow
    // is no such tie.
    const [crew, friend, writer, guest, member, fan, stranger] = await backend.people(
      ...['crew', 'friend', 'writer', 'guest', 'member', 'fan', 'stranger'].map((name) => `knows_${name}`),
    );
    const hidden: [string, Record<string, unknown>][] = [
      ['unfound', { is_discoverable: false }],
      ['ghostly', { identity_mode: 'ghost' }],
      ['starry', { identity_mode: 'celebrity' }],
    ];
    for (const [name, mode] of hidden) {
      const they = await backend.person(name);
      const crew_id = (await unwrap(they.client.rpc('create_crew', { p_name: 'Squad' }))).id;
      await backend.insert('crew_members', { crew_id, user_id: crew.id });
      await Promise.all([
        addFollow(backend, they, friend),
        addFollow(backend, friend, they),
        addFollow(backend, fan, they),
      ]);
      await backend.insert('messages', { sender_id: they.id, recipient_id: writer.id, body: 'Hi' });
      const event_id = await addEvent(backend, guest, { event_date: daysAhead(3) });
      await backend.insert('event_rsvps', { event_id, user_id: they.id, status: 'going' });
      const club_id = await backend.insert('clubs', { name, owner_id: member.id });
      await backend.insert('club_memberships', { club_id, user_id: they.id });
      await backend.insert('stories', { user_id: they.id, media_url: they.file('story.jpg') });
      // Hides the user last, when all ties and the story exist. The list then has to apply the
      // mode to existing rows as well.
      await change(they, mode);

      // Reads the whole list and looks for the name instead of asking for one id, since the rule
      // is about who can be found by listing. The name is repeated in the expectations so that a
      // failure tells which mode it belongs to.
      const sees = async (client: Client) =>
        (await unwrap(client.from('profiles').select('username'))).some((row: any) => row.username === name);
      const known = await Promise.all(
        [crew, friend, writer, guest, member].map(({ client }) => sees(client)),
      );
      expect([name, known]).toEqual([name, Array(5).fill(true)]);
      for (const client of [fan.client, stranger.client, backend.guest()])
        expect([name, await sees(client)]).toEqual([name, false]);

      // Other tables don't reveal the ids of these users.
      for (const [table, column] of [
        ['follows', 'following_id'],
        ['follows', 'follower_id'],
        ['club_memberships', 'user_id'],
        ['stories', 'user_id'],
      ])
        for (const client of [stranger.client, backend.guest()])
          expect([table, (await client.from(table).select(column).eq(column, they.id)).data ?? []]).toEqual([
            table,
            [],
          ]);
      // The jobs may write presence rows. Running them first checks that they don't add a readable
      // one for a hidden user.
      await jobs();
      const signals = await unwrap(
        stranger.client.from('profile_signals').select('user_id').eq('user_id', they.id),
      );
      expect(signals).toEqual([]);
    }
  });

  test('a user with public content is visible until the last is deleted', async () => {
    const [author, reader] = await backend.people('hidden_author', 'authors_reader');
    await change(author, { is_discoverable: false });
    const isSeen = async () =>
      (await unwrap(reader.client.from('profiles').select('id').eq('id', author.id))).length > 0;
    // Moves the last run back a day and runs the jobs, which is when visibility is worked out
    // again. Losing the last content takes effect only then, while new content makes the author
    // visible at once.
    const nextMorning = async () => {
      await backend.sql(`update app.job_runs set ran_at = ran_at - interval '1 day' where name = 'figures'`);
      await jobs();
    };
    expect(await isSeen()).toBe(false);
    const event_id = await addEvent(backend, author, { event_date: daysAhead(2) });
    expect(await isSeen()).toBe(true);
    await unwrap(author.client.rpc('delete_event', { p_event_id: event_id }));
    await nextMorning();
    expect(await isSeen()).toBe(false);
    // A business profile is visible only once its store is open.
    await unwrap(
      author.client.rpc('create_business_profile', { p_user_id: author.id, p_name: 'Braai & Co' }),
    );
    expect(await isSeen()).toBe(false);
    await backend.sql('update business_profiles set store_enabled = true where user_id = $1', [author.id]);
    expect(await isSeen()).toBe(true);
    // A minor's profile stays hidden until the morning after the 18th birthday.
    const setAge = (years: number) =>
      backend.sql('update profiles set birth_date = app.today() - make_interval(years => $2) where id = $1', [
        author.id,
        years,
      ]);
    // The store is still open here, so the author would be visible without the age. That makes the
    // result for 17 meaningful, and on the 18th birthday the same store is enough again.
    await setAge(17);
    await nextMorning();
    expect(await isSeen()).toBe(false);
    await setAge(18);
    await nextMorning();
    expect(await isSeen()).toBe(true);
  });

  test('open pages learn when a user hides and returns, nothing in between', async () => {
    const [vanishing, watcher] = await backend.people('vanishing', 'page_reader');
    // Puts the user online first, so that disappearing is a change that open pages have to be told
    // about.
    await unwrap(vanishing.client.rpc('stay_online'));
    const received: unknown[] = [];
    await new Promise((resolve) =>
      watcher.client
        .channel('page')
        .on(
          'postgres_changes',
          { event: '*', schema: 'public', table: 'profile_signals', filter: `user_id=eq.${vanishing.id}` },
          ({ new: row }: any) => received.push(row.is_online),
        )
        .subscribe((status) => status === 'SUBSCRIBED' && resolve(status)),
    );
    await unwrap(vanishing.client.rpc('panic_disappear'));
    while (!received.length) await new Promise((next) => setTimeout(next, 20));
    await jobs();
    // Changes the mode twice while the user is hidden. A signal for either would tell the watcher
    // that the hidden user is active at this moment.
    for (const identity_mode of ['celebrity', 'ghost'])
      await change(vanishing, { identity_mode, updated_at: new Date().toISOString() });
    await unwrap(vanishing.client.rpc('undo_panic'));
    await change(vanishing, {
      identity_mode: 'public',
      is_discoverable: true,
      show_online: true,
      is_online: true,
    });
    while (received.length < 2) await new Promise((next) => setTimeout(next, 20));
    // Signals arrive in order, so an extra one from the hidden period would stand between these
    // two and break the comparison.
    expect(received).toEqual([false, true]);
    // Friends of an undiscoverable user who hides their online status receive each signal too.
    for (const [follower_id, following_id] of [
      [watcher.id, vanishing.id],
      [vanishing.id, watcher.id],
    ])
      await backend.insert('follows', { follower_id, following_id });
    // The two are friends by now, so the watcher still gets signals after this change. Waiting for
    // the third one keeps it apart from those of the following changes. All later values are false
    // because the online status is hidden.
    await change(vanishing, { is_discoverable: false, show_online: false });
    while (received.length < 3) await new Promise((next) => setTimeout(next, 20));
    for (const identity_mode of ['celebrity', 'public', 'celebrity', 'ghost'])
      await change(vanishing, { identity_mode });
    while (received.length < 5) await new Promise((next) => setTimeout(next, 20));
    expect(received.slice(2)).toEqual([false, false, false]);
  });
});

test('users can disappear at a busy event without deadlocks', async () => {
  const crowd = await backend.people(...Array.from({ length: 40 }, (_, index) => `door_${index}`));
  const doors = await Promise.all(Array.from({ length: 8 }, () => addEvent(backend, host)));
  const refusals: string[] = [];
  for (let round = 0; round < 4; round++) {
    // Every person leaves in exactly one round, the one equal to the index modulo 4. In each round
    // 10 people disappear while the other 30 arrive, among them people who disappeared in an
    // earlier round.
    const isLeaving = (at: number) => at % 4 === round;
    // Gives each leaving person visits at three different events. Person 4 gets the doors 4, 7 and
    // 1, person 12 the same, person 8 the doors 0, 3 and 5. Disappearing then touches several
    // events at once, in overlapping sets, which is what can make transactions wait for each
    // other.
    const rows = crowd.flatMap(({ id }, index) =>
      isLeaving(index) ? [0, 3, 5].map((next) => `('${doors[(index + next) % 8]}', '${id}')`) : [],
    );
    // An array inside a template string is joined with commas, which is just the form that a list
    // of values needs. People may still have a visit from an earlier round, so conflicts are
    // skipped.
    await backend.sql(`insert into live_checkins (event_id, user_id) values ${rows} on conflict do nothing`);
    // Broadcasts are limited to one per second and type. Wait, so that every round sends them and deadlocks
    // could occur.
    await new Promise((next) => setTimeout(next, 1100));
    // Only builds the requests; they are sent when Promise.all awaits them, so 10 + 2 * 30 = 70
    // start together in each round.
    const calls = crowd.flatMap(({ client, id }, index): PromiseLike<{ error: any }>[] => {
      const row = { event_id: doors[(index + round) % 8], user_id: id };
      if (isLeaving(index)) return [client.rpc('panic_disappear')];
      return [
        client.from('live_checkins').upsert(row, { onConflict: 'event_id,user_id' }),
        client.rpc('upsert_rsvp', { p_event_id: row.event_id, p_user_id: id, p_status: 'going' }),
      ];
    });
    // Successful calls add an empty array, which flatMap removes. Every refusal is kept, so a
    // deadlock shows its message in the final comparison.
    refusals.push(...(await Promise.all(calls)).flatMap(({ error }) => error?.message ?? []));
  }
  expect(refusals).toEqual([]);
}, 60_000);

describe('blocks', () => {
  test('hide page, presence, follows and chat from the blocked user', async () => {
    const [blocker, blocked, otherUser] = await backend.people('blocker', 'blocked_one', 'bystander');
    await Promise.all([
      addFollow(backend, blocker, otherUser),
      addFollow(backend, otherUser, blocker),
      addEvent(backend, blocker, { event_date: daysAhead(2) }),
    ]);
    await backend.insert('messages', { sender_id: blocker.id, recipient_id: blocked.id, body: 'Bye' });
    await unwrap(blocker.client.rpc('stay_online'));
    for (const { id } of [blocked, otherUser])
      await unwrap(blocker.client.rpc('send_notification', { p_type: 'profile_view', p_subject_id: id }));
    // Returns the names of the reads that gave at least one row. The follow by the other user
    // matters here: without a follower, the list of follows would be empty for everybody.
    const seen = async ({ client }: Person) => {
      const { id } = blocker;
      const responses = {
        page: client.rpc('shown_profile', { p_user_id: id }),
        name: client.rpc('shown_profile', { p_username: 'blocker' }),
        ties: client.rpc('ties_with', { p_user_id: id }),
        follows: client.rpc('follow_list', { p_user_id: id, p_mode: 'followers' }),
        row: client.from('profiles').select('username, is_online').eq('id', id),
        presence: client.from('profile_signals').select('is_online').eq('user_id', id),
        visit: client.from('notifications').select('title').eq('type', 'profile_view'),
      };
      const observed: string[] = [];
      for (const [name, response] of Object.entries(responses))
        if ((await unwrap(response)).length) observed.push(name);
      return observed;
    };
    const everything = ['page', 'name', 'ties', 'follows', 'row', 'presence', 'visit'];
    expect(await seen(blocked)).toEqual(everything);
    await unwrap(
      blocker.client.from('user_blocks').insert({ blocker_id: blocker.id, blocked_id: blocked.id }),
    );
    // The bystander's result is compared in the same step. It proves that the block hides the page
    // from one person and not from all.
    expect([await seen(blocked), await seen(otherUser)]).toEqual([[], everything]);
    // The block works in one direction here: the blocker can still open the page of the blocked
    // user.
    const page = await unwrap(blocker.client.rpc('shown_profile', { p_user_id: blocked.id }));
    expect(page).toHaveLength(1);
  });

  test("a simultaneous follow doesn't survive a block", async () => {
    const pairs = await Promise.all(
      Array.from({ length: 25 }, (_, index) => backend.people(`hunted_${index}`, `hunter_${index}`)),
    );
    // Sends follow and block of each pair together, in no certain order. A follow that comes
    // second is to be refused and one that comes first removed, so errors are ignored and only the
    // remaining rows count. The 25 pairs make it likely that both orders occur.
    await Promise.all(
      pairs.flatMap(([user, otherUser]) => [
        otherUser.client.rpc('follow_user', { p_follower_id: otherUser.id, p_following_id: user.id }),
        user.client.from('user_blocks').insert({ blocker_id: user.id, blocked_id: otherUser.id }),
      ]),
    );
    // Needs no columns: each follow that survived a block gives one empty row, and the list must
    // have none.
    const left = await backend.sql(
      'select from follows f join user_blocks b on (f.follower_id, f.following_id) = (b.blocked_id, b.blocker_id)',
    );
    expect(left).toEqual([]);
  });
});

describe('private data', () => {
  test('relatives are returned as a number from three on, without accounts', async () => {
    const [host, sam, lebo, hidden] = await backend.people(
      'kin_host',
      'other_name',
      'second_name',
      'third_name',
    );
    // Spaces and capitals differ on purpose: this name still has to match the relative who writes
    // it in lower case. This host is a new person and hides the shared one within the test.
    await change(host, { first_name: ' Sam ', surname: 'Khumalo', clan_name: 'Mntungwa' });
    await change(sam, { first_name: 'sam', surname: 'KHUMALO' });
    await change(lebo, { surname: 'Khumalo' });
    await change(hidden, { surname: 'Khumalo', is_discoverable: false });
    const find = () => unwrap(host.client.rpc('find_kin'));
    const kin = { terms: { firstName: 'Sam', surname: 'Khumalo', clan: 'Mntungwa' }, shared: [] as object[] };
    // Two discoverable people share the surname, and a third is undiscoverable. Counting the
    // hidden one would give three and show the number, so the empty list proves that they are left
    // out.
    expect(await find()).toEqual(kin);

    const event_id = await addEvent(backend, host, { event_date: daysAhead(3) });
    const invite = (who: Person, p_names: string[], p_event_id = event_id) =>
      who.client.rpc('invite_kin', { p_event_id, p_names });
    // One matching relative and none give the same response and use up the same quota.
    const left = async () =>
      (await backend.sql('select app.notification_quota_left($1) as rings', [host.id]))[0].rings;
    const seen = [await left()];
    for (const name of ['firstName', 'clan']) {
      expect(await unwrap(invite(host, [name]))).toBe(null);
      seen.push(await left());
    }
    // Each invitation costs 2, whether it reaches one relative or none. A smaller cost for an
    // empty group would tell the host what the response of null withholds.
    expect(seen).toEqual([5, 3, 1]);
    const observed = async (who: Person) =>
      (
        await backend.sql('select is_silent from notifications where recipient_id = $1 order by created_at', [
          who.id,
        ])
      ).map(({ is_silent }) => is_silent);
    expect([await observed(sam), await observed(lebo)]).toEqual([[false], []]);

    const third = await backend.person('one_more');
    await change(third, { surname: 'Khumalo' });
    await unwrap(host.client.from('user_blocks').insert({ blocker_id: host.id, blocked_id: sam.id }));
    // The total of 3 includes the relative whom the host has just blocked, because the
    // undiscoverable one is not counted. The first name is still missing from the list, since only
    // one person shares it.
    expect(await find()).toEqual({ ...kin, shared: [{ names: ['surname'], total: 3 }] });
    const tomorrow = () => backend.sql('delete from app.quotas where user_key = $1', [host.id]);
    // Deletes the host's quotas. After the invitations above only 1 was left, which is less than
    // another one costs.
    await tomorrow();
    // Inviting the same relatives again counts them, but doesn't notify them again, not even for another
    // event of the host.
    for (let time = 0; time < 2; time++) expect(await unwrap(invite(host, ['surname']))).toBe(3);
    expect([await observed(lebo), await observed(third)]).toEqual([[false], [false]]);
    await tomorrow();
    expect(
      await unwrap(
        invite(host, ['surname', 'clan'], await addEvent(backend, host, { event_date: daysAhead(4) })),
      ),
    ).toBe(3);
    // For the second event the relative gets a new notification, but a silent one. The
    // undiscoverable relative never got any, although the surname matches.
    expect([await observed(lebo), await observed(hidden)]).toEqual([[false, true], []]);

    expect((await invite(lebo, ['surname'])).error?.message).toContain('permission denied');
    expect((await backend.guest().rpc('find_kin')).error?.message).toContain('permission denied');
  });

  test('birthdays are shown only on their day, and only to followers', async () => {
    // Uses today's month and day in 1996, a leap year, so that the date is valid on 29 February
    // too.
    const today = `1996-${daysAhead(0).slice(5)}`;
    const [celebrity, otherUser] = await Promise.all([
      backend.person('birthday.idol', { birth_date: today }),
      backend.person('birthday.other', { birth_date: '1993-07-09' }),
    ]);
    const [fan, stranger] = await backend.people('birthday.fan', 'birthday.stranger');
    await Promise.all([addFollow(backend, fan, celebrity), addFollow(backend, fan, otherUser)]);
    const ask = ({ client }: Person, args = {}) => client.rpc('birthdays_on', args);
    const certain = { p_user_ids: [celebrity.id, otherUser.id] };
    // The answer has the year 1904 instead of 1996, so followers learn the day but not the age.
    // 1904 is a leap year as well. The second person is followed too but has another birthday, and
    // naming their id doesn't bring them into the answer.
    expect(
      (await unwrap(ask(fan, certain))).map((row: any) => [row.username, row.birth_date.slice(0, 4)]),
    ).toEqual([['birthday.idol', '1904']]);
    expect(await unwrap(ask(stranger, certain))).toEqual([]);
    // Users can't search for their own birthday to find who shares it.
    await change(fan, { birth_date: '1990-07-09' });
    for (const p_day of ['2020-07-09', daysAhead(1), daysAhead(-1)])
      expect((await ask(fan, { p_day })).error?.message).toBe(
        'invalid input: birthdays are only announced on the day',
      );
  });
});

test('disappearing hides a visit from every table and function', async () => {
  const [goer, friend, secondDegreeFriend, blocked, stranger] = await backend.people(
    ...['goer', 'friend', 'friends_friend', 'blocked', 'stranger'].map((name) => `evening_${name}`),
  );
  const befriend = (user: Person, otherUser: Person) =>
    Promise.all([addFollow(backend, user, otherUser), addFollow(backend, otherUser, user)]);
  await Promise.all([befriend(goer, friend), befriend(friend, secondDegreeFriend)]);
  await unwrap(goer.client.from('user_blocks').insert({ blocker_id: goer.id, blocked_id: blocked.id }));
  const hall = { venue_name: 'Hall', lat: -26.2, lon: 28, city: 'Johannesburg' };
  const event_id = await addEvent(backend, host, { ...hall, event_time: '00:00' });
  const row = { event_id, user_id: goer.id };
  await unwrap(goer.client.rpc('stay_online'));
  await change(goer, { lat: -26.2, lon: 28, city: 'Johannesburg' });
  // Writes through the goer's client, so these are rows that a user can really create. The texts
  // contain the username, so that the finder recognises them even where an answer has no user id.
  for (const [table, more] of Object.entries({
    event_rsvps: { status: 'going' },
    live_checkins: { lat: -26.2, lon: 28 },
    event_vibes: {},
    event_reactions: { reaction_key: 'fire' },
    event_crowd_votes: { level: 2 },
    event_ratings: { rating: 5 },
    event_followers: {},
    echoes: { body: 'evening_goer was here' },
    pulse_requests: { content: 'evening_goer asks' },
    event_chat_messages: { message: 'evening_goer writes' },
    event_gallery: { url: goer.file('g.jpg') },
    event_moments: { media_url: goer.file('m.jpg'), caption: 'evening_goer' },
  }))
    await unwrap(goer.client.from(table).insert({ ...row, ...more }));
  await unwrap(
    host.client.rpc('check_in_attendee', { p_id: goer.id, p_event_id: event_id, p_text: goer.username }),
  );
  // All four have been at the event themselves, which opens the guest lists to them. The check is
  // stricter this way than with people who lack access from the start.
  for (const { id } of [friend, secondDegreeFriend, blocked, stranger])
    await backend.insert('live_checkins', { event_id, user_id: id });

  // Reads every table and calls every function with the event, the place and the time.
  const [from, to] = [ago(1), ago(-1)];
  // The same place is given twice, because the functions use different names for their parameters.
  // A name missing here could leave a function without the arguments that make it answer.
  const location = { u_lat: -26.2, u_lon: 28, radius_km: 50, p_lat: -26.2, p_lon: 28 };
  const about = {
    p_event_id: event_id,
    p_event_ids: [event_id],
    p_from: from,
    p_to: to,
    p_crew: true,
    ...location,
  };
  const ask = await createLeakFinder(backend, ['evening_goer', goer.id], about);
  const findLeaks = (client: Client, me?: Person) =>
    ask(client, { p_user: me?.id, p_user_id: me?.id, p_mode: 'followers', p_username: 'evening_goer' });
  // The guest has no person, so the ids in their calls stay undefined. The direct friend is not
  // among the callers whose results must be empty.
  const allCallers = [
    ...[stranger, secondDegreeFriend, blocked].map((who) => [who.client, who] as const),
    [backend.guest()] as const,
  ];
  // Reads before the goer disappears. Finding the goer in these places proves that the empty lists
  // afterwards come from disappearing and not from calls that never return anything.
  expect(await findLeaks(stranger.client, stranger)).toEqual(
    expect.arrayContaining([
      'event_reactors',
      'event_attendees',
      'event_presence',
      'who_was_there',
      'shown_profile',
    ]),
  );
  await unwrap(goer.client.rpc('panic_disappear'));
  await jobs();
  for (const [client, who] of allCallers) expect(await findLeaks(client, who)).toEqual([]);
  // These answers are numbers or lists without the goer's name, which the finder can't recognise.
  // They are therefore compared with the values of a person who was never there.
  const known = { p_user_id: goer.id };
  for (const { id, client } of [stranger, secondDegreeFriend, blocked]) {
    expect(await unwrap(client.rpc('passport', known))).toEqual([]);
    expect(await unwrap(client.rpc('profile_counts', known))).toMatchObject({ touchdowns: 0, vibes: 0 });
    expect(await unwrap(client.rpc('count_path_crossings', { p_user_a: id, p_user_b: goer.id }))).toBe(0);
  }
});

test("a blocked user doesn't see new profile pictures", async () => {
  const [prey, pursuer, friend] = await backend.people('prey_with_face', 'face_hunter', 'faces_friend');
  const event_id = await addEvent(backend, friend, { event_time: '00:00' });
  await change(prey, { avatar_url: prey.file('face_before.jpg') });
  // Both write a message, so the conversation exists in each direction before the block. It is the
  // pursuer's only one, which is why faceFor can take the first.
  for (const [user, otherUser] of [
    [prey, pursuer],
    [pursuer, prey],
  ])
    await unwrap(
      user.client.rpc('send_message', { p_sender: user.id, p_recipient: otherUser.id, p_body: 'Hi' }),
    );
  const row = { event_id, user_id: prey.id };
  await unwrap(prey.client.from('event_rsvps').insert({ ...row, status: 'going' }));
  await unwrap(prey.client.from('live_checkins').insert(row));
  await unwrap(prey.client.from('echoes').insert({ ...row, body: 'Nice' }));
  await unwrap(prey.client.from('event_chat_messages').insert({ ...row, message: 'Hello' }));
  await unwrap(prey.client.from('user_blocks').insert({ blocker_id: prey.id, blocked_id: pursuer.id }));
  const faceFor = async ({ client }: Person) =>
    (await unwrap(client.rpc('get_conversations')))[0].partner.avatar_url;
  // The block alone leaves the picture that the pursuer already knew. Only the later change makes
  // the conversation return none, neither the new one nor the old.
  expect(await faceFor(pursuer)).toBe(prey.file('face_before.jpg'));

  await change(prey, { avatar_url: prey.file('face_after.jpg'), bio: 'bio_after' });
  // Searches for the new values instead of the name. The pursuer may still find older content, so
  // the name would say nothing about whether the new picture or bio gets through.
  const ask = await createLeakFinder(backend, ['face_after', 'bio_after'], {
    p_event_id: event_id,
    p_event_ids: [event_id],
  });
  const observed = ({ client, id }: Person) => ask(client, { p_user: id, p_user_id: id });
  expect(await observed(friend)).toContain('event_attendees');
  expect(await observed(pursuer)).toEqual([]);
  expect(await faceFor(pursuer)).toBeNull();
});

test("a blocked user doesn't see the new name in shared content", async () => {
  const [prey, pursuer, friend] = await backend.people('prey_before', 'pursuer', 'preys_good_friend');
  // Here the blocked person owns the event. The host's access to guests and content must not
  // reveal the new name either.
  const event_id = await addEvent(backend, pursuer, { event_time: '00:00' });
  const row = { event_id, user_id: prey.id };
  await unwrap(prey.client.rpc('send_message', { p_sender: prey.id, p_recipient: pursuer.id, p_body: 'Hi' }));
  const crew_id = await backend.insert('crews', { name: 'Two', owner_id: friend.id });
  for (const { id } of [prey, pursuer]) {
    // Each follows the other and both are in a crew, which adds two more ways in which a name
    // could be passed on.
    await backend.insert('follows', { follower_id: id, following_id: id === prey.id ? pursuer.id : prey.id });
    await backend.sql('insert into crew_members (crew_id, user_id) values ($1, $2)', [crew_id, id]);
  }
  for (const [table, more] of Object.entries({
    event_rsvps: { status: 'going' },
    event_vibes: {},
    live_checkins: {},
    event_reactions: { reaction_key: 'fire' },
    event_ratings: { rating: 5 },
    echoes: { body: 'Nice' },
    pulse_requests: { content: 'A song' },
    event_chat_messages: { message: 'Hello' },
    event_gallery: { url: prey.file('g.jpg') },
    event_moments: { media_url: prey.file('m.jpg') },
  }))
    await unwrap(prey.client.from(table).insert({ ...row, ...more }));
  const [echo] = await backend.sql('select id from echoes where user_id = $1', [prey.id]);
  // Sent before the block and the renaming, while they are still allowed. Notifications that
  // already exist must not show the new name when they are read later.
  await unwrap(prey.client.rpc('send_notification', { p_type: 'echo', p_subject_id: echo.id }));
  await unwrap(prey.client.rpc('send_notification', { p_type: 'profile_view', p_subject_id: pursuer.id }));

  const ask = await createLeakFinder(backend, ['name_after'], {
    p_event_id: event_id,
    p_event_ids: [event_id],
  });
  const observed = ({ client, id }: Person) => ask(client, { p_user: id, p_user_id: id, p_crew_id: crew_id });
  await unwrap(prey.client.from('user_blocks').insert({ blocker_id: prey.id, blocked_id: pursuer.id }));
  // The renaming has to come after the block. Otherwise the pursuer could have seen the new name
  // while nothing was hidden yet.
  await change(prey, { username: 'name_after' });
  expect(await observed(friend)).toContain('event_attendees');
  expect(await observed(pursuer)).toEqual([]);
  // Blocking in return must not help either, for example by listing the blocked account under its
  // current name. The block is removed again, so that the chats below are read with only the other
  // side's blocks in place.
  await unwrap(pursuer.client.from('user_blocks').insert({ blocker_id: pursuer.id, blocked_id: prey.id }));
  expect(await observed(pursuer)).toEqual([]);
  await unwrap(pursuer.client.from('user_blocks').delete().match({ blocked_id: prey.id }));

  // A user who knew only the alias doesn't learn the name after ghost mode ends.
  const shy = await backend.person('shy_before');
  await change(shy, { identity_mode: 'ghost' });
  await unwrap(
    pursuer.client.rpc('send_message', { p_sender: pursuer.id, p_recipient: shy.id, p_body: 'Who is this?' }),
  );
  // The block comes while the alias is still in use. Ending ghost mode after it must not replace
  // the alias in a chat that the pursuer keeps.
  await unwrap(shy.client.from('user_blocks').insert({ blocker_id: shy.id, blocked_id: pursuer.id }));
  await change(shy, { identity_mode: 'public' });
  const chats = await unwrap(pursuer.client.rpc('get_conversations'));
  // Both chats, with the renamed user and with the former ghost, have to remain. An empty list
  // would pass the next check without proving anything.
  expect(chats).toHaveLength(2);
  expect(JSON.stringify(chats)).not.toContain('shy_before');
});
