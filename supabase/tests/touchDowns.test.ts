/*
 * Exercises the database rules for Touch Downs, which are rows in live_checkins: when they are
 * accepted, how they change an event's counts, and who may see the person behind them. Requests go
 * through a person's own client, so that person's permissions apply, while backend prepares and
 * inspects rows directly. Most expectations compare several readers, such as a team member,
 * another user and the hidden person, or compare the counts stored on the event with those
 * computed on request. The database is shared between the tests, so some of them clean up after
 * themselves. The tests around one shared evening also depend on their order.
 */
import { randomUUID } from 'node:crypto';
import type { Person } from '../../server/testing';
import {
  anna,
  backend,
  ben,
  checkIn,
  cohost,
  followEachOther,
  ghost,
  organiser,
  postEvent,
  readStoredEvent,
  rsvpGoing,
  setUpEvent,
  star,
} from './eventSetup';
import { daysAhead, unwrap } from './helpers';

setUpEvent();

describe('a Touch Down', () => {
  const HOUR = 3_600_000;
  /** Returns date and time as an event stores them, in South African time. */
  const local = (moment: number) => {
    // toISOString prints UTC, so adding two hours first makes it print South African time, which
    // has no daylight saving. 22:30 UTC on 1 March becomes day 2 March and time 00:30. Seconds are
    // cut off, not rounded.
    const text = new Date(moment + 2 * HOUR).toISOString();
    return { day: text.slice(0, 10), time: text.slice(11, 16) };
  };
  // Both the event's venue and the reference for the position cases below. Latitude -26.22 is
  // about 1.8 km away and must pass, while the other position is more than a thousand kilometres
  // away and must fail. An empty position is accepted too.
  const JOBURG = { lat: -26.2041, lon: 28.0473 };
  // An account can't have been at events that ended before it existed.
  beforeAll(() =>
    backend.sql(`update profiles set created_at = now() - interval '1 day' where id = $1`, [anna.id]),
  );
  /** Hours from now to the latest South African midnight that has passed or is less than an hour away. */
  const MIDNIGHT =
    (Math.floor((Date.now() + 3 * HOUR) / (24 * HOUR)) * 24 * HOUR - 2 * HOUR - Date.now()) / HOUR;

  // A case holds the event's start and end in hours from now, the hour of the tap, extra columns
  // and the expected refusal. The tap counts, not the sending: for an event that ended four hours
  // ago, a tap five hours ago passes and one three hours ago fails. MIDNIGHT lies above -23 and at
  // most at 1: it is 0.5 at 23:30 local time and -12 at noon. MIDNIGHT - 1 is therefore never in
  // the future and never a full day old.
  test.each([
    ['succeeds shortly before the start', { from: 0.01, to: 3 }, 0, {}, null],
    [
      'succeeds an hour before a midnight start',
      { from: MIDNIGHT, to: MIDNIGHT + 4 },
      MIDNIGHT - 1,
      {},
      null,
    ],
    ['fails days before the event', { from: 48, to: 52 }, 0, {}, 'this event has not begun'],
    ['succeeds during the event', { from: -2, to: 2 }, 0, {}, null],
    ['succeeds when sent after the event', { from: -8, to: -4 }, -5, {}, null],
    ['fails after the end', { from: -8, to: -4 }, -3, {}, 'this event is over'],
    [
      'fails when sent over a day later',
      { from: -30, to: 2 },
      -25,
      {},
      'this Touch Down is more than a day old',
    ],
    ['succeeds near the venue', { from: -2, to: 2 }, 0, { lat: -26.22, lon: 28.0473 }, null],
    [
      'fails in another city',
      { from: -2, to: 2 },
      0,
      { lat: -33.92, lon: 18.42 },
      'you need to be at the venue to Touch Down',
    ],
  ])('%s', async (_, { from, to }, tapped, position, reason) => {
    const [start, end] = [local(Date.now() + from * HOUR), local(Date.now() + to * HOUR)];
    // Start and end carry separate dates because an event of a few hours may run past midnight,
    // depending on when the test runs.
    const party = await postEvent(
      {
        event_date: start.day,
        event_time: start.time,
        end_date: end.day,
        end_time: end.time,
        ...JOBURG,
      },
      cohost,
    );
    // The error is kept instead of unwrapped, since a refusal is the expected result in several
    // cases.
    const { error } = await anna.client.from('live_checkins').insert({
      event_id: party,
      user_id: anna.id,
      checked_in_at: new Date(Date.now() + tapped * HOUR).toISOString(),
      ...position,
    });
    // For a null reason the && yields null, so an accepted Touch Down is compared as null with
    // null. Otherwise the whole message must match, so being refused for a different reason fails
    // the test.
    expect(error?.message ?? null).toBe(reason && `permission denied: ${reason}`);
  });

  // A person is present at one event at a time, and the time of the tap decides which one, not the
  // order in which the rows reach the database.
  test('ends the previous one, even if that one arrives later', async () => {
    const guest = await backend.person('pubcrawler');
    const newEvents = [0, 1, 2].map(() =>
      postEvent({ event_date: daysAhead(0), event_time: '00:00' }, cohost),
    );
    const [first, second, third] = await Promise.all(newEvents);
    // The age of the tap is independent of the order of the calls. All rows get the same four
    // hours until expiry, so expiry can't be what ends a presence here.
    const arrive = (event_id: string, minutesAgo: number) =>
      unwrap(
        guest.client.from('live_checkins').insert({
          event_id,
          user_id: guest.id,
          checked_in_at: new Date(Date.now() - minutesAgo * 60_000).toISOString(),
          expires_at: new Date(Date.now() + 4 * HOUR).toISOString(),
        }),
      );
    // Reads the counts stored on the event rows, in the order first, second, third.
    const here = () =>
      Promise.all([first, second, third].map(async (id) => (await readStoredEvent(id)).here_count));
    await arrive(first, 3);
    await arrive(third, 1);
    expect(await here()).toEqual([0, 0, 1]);
    // This tap is two minutes old but arrives after the one that is one minute old. It must
    // neither count at the second event nor take the guest away from the third.
    await arrive(second, 2);
    expect(await here()).toEqual([0, 0, 1]);
    // The call passes no time, and the guest already has a row for the first event from three
    // minutes ago. Returning must revive that presence and end the one at the third event.
    await unwrap(
      guest.client.rpc('check_in_live', { p_event_id: first, p_user_id: guest.id, p_lat: null, p_lon: null }),
    );
    expect(await here()).toEqual([1, 0, 0]);
    // Removes the events, and with them their counts, before other tests use the same database.
    await backend.sql('delete from events where id = any ($1)', [[first, second, third]]);
  });
});

describe('location privacy', () => {
  // Shared by the tests below, several of which expect exactly three Touch Downs here: Anna's, the
  // ghost's and the star's. A test that adds a visit has to remove it or come after those that
  // count.
  let night: string;
  beforeAll(async () => {
    night = await postEvent({ event_date: daysAhead(0), lat: -26.2, lon: 28.04 });
    // The tests above touched down elsewhere a moment ago.
    await backend.sql('truncate app.located_touchdowns');
    // The position has more decimals than may be stored, which a later test relies on: it expects
    // -26.20456 and 28.04321 to have become -26.2 and 28.04 for Anna, and null for the other two.
    for (const who of [anna, ghost, star]) {
      await unwrap(
        who.client
          .from('live_checkins')
          .insert({ event_id: night, user_id: who.id, lat: -26.20456, lon: 28.04321 }),
      );
      await rsvpGoing(who, night);
    }
  });

  test('shows hidden users only to themselves, but counts them', async () => {
    // The query asks for no order, so the ids are sorted to make the comparison independent of the
    // order of the rows.
    const seenBy = async (who: { client: Person['client'] }, table: string) =>
      (await unwrap(who.client.from(table).select('user_id').eq('event_id', night)))
        .map((r: { user_id: string }) => r.user_id)
        .sort();
    // Ben has no visit here and isn't on the team, so he doesn't even get Anna's row. The
    // organiser gets Anna's Touch Down but not the two hidden ones, whereas the RSVPs further down
    // show the organiser all three.
    expect(await seenBy(ben, 'live_checkins')).toEqual([]);
    expect(await seenBy(organiser, 'live_checkins')).toEqual([anna.id]);
    expect(await seenBy(ben, 'event_rsvps')).toEqual([]);
    expect(await seenBy(ghost, 'live_checkins')).toEqual([ghost.id]);
    expect(await seenBy(organiser, 'event_rsvps')).toEqual([anna.id, ghost.id, star.id].sort());
    const countsByReader = await Promise.all(
      [organiser.client, backend.guest()].map((db) => unwrap(db.rpc('event_counts', { p_event_id: night }))),
    );
    // The same function answers both readers, but the rating is left out entirely for the
    // signed-out guest, which is why the key is checked and not its value.
    expect(countsByReader.map((counts) => 'rating' in counts)).toEqual([true, false]);
    expect(countsByReader[1]).toMatchObject({
      here: 3,
      touchdowns: 3,
      going: 3,
    });
    // The counts stored on the event must agree with those the function has just returned.
    expect(await readStoredEvent(night)).toMatchObject({ here_count: 3, touchdown_count: 3, going: 3 });
  });

  test('counts performers with an RSVP separately for the team', async () => {
    const party = await postEvent({ price: '80' });
    await rsvpGoing(anna, party);
    await rsvpGoing(star, party);
    // The star is on the line-up twice; Ben is on it but not going.
    for (const [who, role] of [
      [star, 'dj'],
      [star, 'host'],
      [ben, 'dj'],
    ] as const)
      await backend.insert('event_guests', { event_id: party, user_id: who.id, role });
    const countsByReader = await Promise.all(
      [organiser.client, anna.client].map((db) => unwrap(db.rpc('event_counts', { p_event_id: party }))),
    );
    // Acts are distinct people who are both on the line-up and going: the star's two rows give 1
    // and Ben gives 0. Going still includes the star, hence 2. Anna's answer has no acts field at
    // all, so hers reads as undefined.
    expect(countsByReader.map((counts) => [counts.going, counts.acts])).toEqual([
      [2, 1],
      [2, undefined],
    ]);
  });

  test('counts an expired Touch Down as a visit, not as presence', async () => {
    const event = await postEvent({ event_date: daysAhead(0) });
    const early = await backend.person('early');
    // No expiry is given, so it is left to the database. After four hours the presence must have
    // lapsed, while the visit itself stays in the total of Touch Downs.
    await backend.sql(
      `insert into live_checkins (event_id, user_id, checked_in_at) values ($1, $2, now() - interval '4 hours')`,
      [event, early.id],
    );
    const counts = await unwrap(backend.guest().rpc('event_counts', { p_event_id: event }));
    expect(counts).toMatchObject({ here: 0, touchdowns: 1 });
    expect(await readStoredEvent(event)).toMatchObject({ here_count: 0, touchdown_count: 1 });
  });

  test('counts a guest once by ticket scan, Touch Down or both', async () => {
    // The counts below are listed in the order full, next, third.
    const [full, next, third] = await Promise.all(
      [0, 1, 2].map(() => postEvent({ event_date: daysAhead(0), event_time: '00:00' }, cohost)),
    );
    const guests = await backend.people('by_door', 'by_both', 'by_app', 'scanned_on', 'hides_later');
    const [door, both, app, moves, hiddenGuest] = guests;
    // Stands for the door: the row goes in through backend and not through the guest's client.
    const scan = (who: Person, event_id: string) =>
      backend.insert('event_checkins', { event_id, user_id: who.id });
    // Sends no user_id, so the database has to take it from the signed-in user.
    const touchDown = (who: Person, event_id: string) =>
      unwrap(who.client.from('live_checkins').insert({ event_id }));
    const here = () =>
      Promise.all([full, next, third].map(async (id) => (await readStoredEvent(id)).here_count));
    // Reading with and without the jobs tells immediate changes from deferred ones: a Touch Down
    // changes the stored count at once, a ticket scan only when the jobs run.
    const afterJobs = async () => {
      await backend.runJobs();
      return here();
    };

    // The guest called app is left out on purpose and reaches the event by Touch Down alone,
    // without RSVP or scan.
    for (const who of [door, both, moves, hiddenGuest]) await rsvpGoing(who, full);
    await rsvpGoing(moves, third);
    // A ticket scan doesn't wait for a lock on the event's row.
    await backend.transaction(async (sql) => {
      // The scans don't use this transaction's sql, so one that had to update the event's row
      // would wait for a transaction that itself waits for the scans. This lock mode still admits
      // the key share locks that Postgres takes for foreign key checks, which a plain "for update"
      // would block.
      await sql('select from events where id = $1 for no key update', [full]);
      for (const who of [door, both, moves, hiddenGuest]) await scan(who, full);
    });
    expect(await afterJobs()).toEqual([4, 0, 0]);
    for (const who of [both, app, hiddenGuest]) await touchDown(who, full);
    // Two of the three were already counted by their scan, so only app is new: 4 + 1 = 5.
    expect(await here()).toEqual([5, 0, 0]);
    expect(await afterJobs()).toEqual([5, 0, 0]);
    expect(await unwrap(backend.guest().rpc('event_counts', { p_event_id: full }))).toMatchObject({
      here: 5,
    });

    // Disappearing doesn't change the count, neither at once nor when the Touch Down would have expired.
    await unwrap(hiddenGuest.client.rpc('panic_disappear'));
    expect(await afterJobs()).toEqual([5, 0, 0]);
    // Moves the end of the anonymous departure to now, instead of waiting for it to pass.
    await backend.sql('update app.anonymous_departures set until = now() where event_id = $1', [full]);
    expect(await afterJobs()).toEqual([5, 0, 0]);
    // A new Touch Down elsewhere doesn't lower the count at the event where the user disappeared.
    await touchDown(hiddenGuest, next);
    await touchDown(both, next);
    await scan(moves, third);
    // The guest called both now touches down at next but stays among the 5, because the scan at
    // full still counts. The scan at third shows up only after the jobs, as the next line checks.
    expect(await here()).toEqual([5, 2, 0]);
    expect(await afterJobs()).toEqual([5, 2, 1]);
    await touchDown(app, next);
    // With no scan to hold the place, app moves over completely: full drops from 5 to 4 and next
    // rises from 2 to 3.
    expect(await here()).toEqual([4, 3, 1]);

    // The count drops to 0 when the event is postponed and when the visits are older than six hours.
    await backend.sql('update events set event_date = event_date + 2 where id = $1', [third]);
    expect(await here()).toEqual([4, 3, 0]);
    // Moving the date back restores the count without running the jobs, so postponing must not
    // discard the visits themselves.
    await backend.sql('update events set event_date = event_date - 2 where id = $1', [third]);
    expect(await here()).toEqual([4, 3, 1]);
    // Only time passes in this case, so the count is read after the jobs have run.
    await backend.sql(
      `update event_checkins set checked_in_at = now() - interval '7 hours' where event_id = $1`,
      [third],
    );
    expect(await afterJobs()).toEqual([4, 3, 0]);
    await backend.sql('delete from events where id = any ($1)', [[full, next, third]]);
  });

  test("shows yesterday's attendees only to users who were there", async () => {
    const last = await postEvent({}, cohost);
    const pal = await backend.person('pal');
    for (const who of [anna, pal])
      await backend.sql(
        `insert into live_checkins (event_id, user_id, checked_in_at) values ($1, $2, now() - interval '25 hours')`,
        [last, who.id],
      );
    for (const who of [anna, pal]) {
      await backend.insert('event_rsvps', { event_id: last, user_id: who.id, status: 'going' });
      await backend.insert('event_checkins', { event_id: last, user_id: who.id });
    }
    // Backdating would otherwise run into this trigger. The rows are inserted before it is
    // switched off, so they still go through it. The switch affects the whole table and not just
    // this session, so it has to be turned on again before other tests scan tickets.
    await backend.sql('alter table event_checkins disable trigger t90_check_admission');
    await backend.sql(
      `update event_checkins set created_at = now() - interval '25 hours' where event_id = $1`,
      [last],
    );
    await backend.sql('alter table event_checkins enable trigger t90_check_admission');
    for (const table of ['live_checkins', 'event_checkins']) {
      const read = async (who: Person) =>
        (await unwrap(who.client.from(table).select('user_id').eq('event_id', last))).map(
          (row: any) => row.user_id,
        );
      // Even someone who was there reads only their own row from the tables. Other attendees are
      // named by get_crossed_paths below, not by reading rows. The table name is part of the
      // comparison so that a failure shows which one it was.
      expect([table, await read(pal), await read(ben)]).toEqual([table, [pal.id], []]);
    }
    expect(
      (await unwrap(pal.client.rpc('get_crossed_paths', { p_user_id: pal.id }))).map(
        (row: any) => row.user_id,
      ),
    ).toContain(anna.id);
    // The cohost posted the event but has no visit to it, and hosting alone gives no crossed
    // paths.
    expect(await unwrap(cohost.client.rpc('get_crossed_paths', { p_user_id: cohost.id }))).toEqual([]);
    const counts = async (client: Person['client']) =>
      (await unwrap(client.rpc('profile_counts', { p_user_id: anna.id }))).touchdowns;
    // Anna has also touched down in earlier tests, so the exact number isn't fixed and only a
    // lower bound is checked. A signed-out reader gets 0 instead of an error.
    expect([(await counts(cohost.client)) > 1, await counts(backend.guest())]).toEqual([true, 0]);
  });

  // What someone did as a ghost must stay hidden after they turn public, because the mode belongs
  // to the record and not just to the profile.
  test('RSVPs, admissions, stamps, likes and reactions keep their identity mode', async () => {
    const shy = await backend.person('shy');
    // Ben and Shy follow each other, so a missing name below can't be explained by their being
    // strangers.
    await followEachOther(ben, shy);
    const mode = (identity_mode: string) =>
      backend.sql('update profiles set identity_mode = $1 where id = $2', [identity_mode, shy.id]);
    const party = await postEvent({ event_date: daysAhead(0), event_time: '00:00' }, cohost);
    await mode('ghost');
    await rsvpGoing(shy, party);
    // Confirms that the admission was really recorded. Otherwise the empty result for
    // event_checkins below would prove nothing.
    expect((await unwrap(checkIn(cohost, shy.username, party))).admission_id).toBeTruthy();
    // The phone doesn't know the new identity mode yet.
    const late = { event_id: party, user_id: shy.id, identity_mode: 'public' };
    // The row claims to be public while the profile is still in ghost mode. Ben must not find it
    // afterwards, so the claim sent by the phone must not win.
    await unwrap(shy.client.from('live_checkins').insert(late));
    const args = { p_event_id: party, p_user_id: shy.id };
    await unwrap(shy.client.rpc('increment_vibe_count', args));
    await unwrap(shy.client.rpc('upsert_event_reaction', { ...args, p_key: 'fire' }));
    const poster = await postEvent({}, cohost);
    await unwrap(shy.client.from('media_likes').insert({ media_url: 'poster', event_id: poster }));
    await mode('public');
    // Collects, in order, the reactors and the activity Ben sees, the host's activity, and the
    // insights for both events. Searching the whole JSON text for the id catches it in any field,
    // however deeply nested.
    const disclosures = [
      (await unwrap(ben.client.rpc('event_reactors', { p_event_id: party }))).length,
      (await unwrap(ben.client.rpc('crew_activity', { p_kinds: ['vibe'] }))).filter(
        ({ actor }: any) => actor.id === shy.id,
      ).length,
      JSON.stringify(await unwrap(cohost.client.rpc('host_activity', { p_kind: 'vibe' }))).includes(shy.id),
      ...(await Promise.all(
        [party, poster].map(async (p_event_id) =>
          JSON.stringify(
            await unwrap(cohost.client.rpc('poster_insights', { p_event_id, p_with_people: true })),
          ).includes(shy.id),
        ),
      )),
    ];
    expect(disclosures).toEqual([0, 0, false, false, false]);
    // Shows that the reaction exists and is visible to Shy, so the zero for Ben above means hidden
    // and not missing.
    expect(await unwrap(shy.client.rpc('event_reactors', { p_event_id: party }))).toHaveLength(1);
    for (const table of ['event_rsvps', 'event_checkins', 'live_checkins'])
      expect([table, await unwrap(ben.client.from(table).select('id').eq('user_id', shy.id))]).toEqual([
        table,
        [],
      ]);
    // The guest list does have an entry for Shy, but still in ghost form although the profile is
    // public by now.
    const listed = await unwrap(ben.client.rpc('event_attendees', { p_event_id: party }));
    expect(listed).toMatchObject([{ profiles: { identity_mode: 'ghost' } }]);
    // A changed RSVP uses the current, public mode.
    await unwrap(shy.client.from('event_rsvps').update({ status: 'maybe' }).eq('event_id', party));
    expect(await unwrap(ben.client.from('event_rsvps').select('status').eq('user_id', shy.id))).toEqual([
      { status: 'maybe' },
    ]);
  });

  test('likes and reactions count hidden users without naming them', async () => {
    const party = await postEvent({}, cohost);
    for (const { client, id } of [anna, ghost, star]) {
      const mine = { p_event_id: party, p_user_id: id };
      await unwrap(client.rpc('increment_vibe_count', mine));
      await unwrap(client.rpc('upsert_event_reaction', { ...mine, p_key: 'fire' }));
      // The event's id serves as the media address, which keeps these likes apart from those of
      // other tests.
      await unwrap(client.from('media_likes').insert({ media_url: party, user_id: id }));
    }
    // The function names Anna alone, even to the organiser, and the underlying tables give neither
    // reader any rows. Hidden users appear only in the totals below.
    for (const client of [ben.client, organiser.client]) {
      expect(await unwrap(client.rpc('event_reactors', { p_event_id: party }))).toMatchObject([
        { user_id: anna.id },
      ]);
      for (const table of ['event_vibes', 'event_reactions'])
        expect(await unwrap(client.from(table).select('user_id').eq('event_id', party))).toEqual([]);
    }
    expect(await unwrap(ben.client.from('media_likes').select('user_id'))).toEqual([]);
    expect(await readStoredEvent(party)).toMatchObject({ vibe_count: 3, reaction_count: 3 });
    // An address without likes is missing from the answer instead of appearing with a total of 0.
    // The ghost still learns that one of the three likes is their own.
    expect(await unwrap(ghost.client.rpc('media_like_counts', { p_urls: [party, 'unliked'] }))).toEqual([
      { media_url: party, total: 3, mine: true },
    ]);
  });

  test('realtime omits hidden Touch Downs', async () => {
    const party = await postEvent({ event_date: daysAhead(0) });
    const received: string[] = [];
    const channel = ben.client
      .channel(`checkins_${party}`)
      .on(
        'postgres_changes',
        { event: 'INSERT', schema: 'public', table: 'live_checkins', filter: `event_id=eq.${party}` },
        (change) => received.push(change.new.user_id),
      );
    // Rows inserted before the subscription is confirmed might not be delivered, so nobody arrives
    // until the status is SUBSCRIBED. Other statuses leave the promise waiting.
    await new Promise((resolve) => channel.subscribe((status) => status === 'SUBSCRIBED' && resolve(status)));
    // The mode is set before the Touch Down so that it already applies to the new row. Following
    // Ben rules out that a message is missing merely because the two are strangers.
    const arrive = async (name: string, mode: string) => {
      const who = await backend.person(name);
      await followEachOther(ben, who);
      await backend.sql(`update profiles set ${mode} where id = $1`, [who.id]);
      await unwrap(who.client.from('live_checkins').insert({ event_id: party, user_id: who.id }));
      return who.id;
    };
    await arrive('unseen', `identity_mode = 'ghost'`);
    await arrive('veiled', `identity_mode = 'celebrity'`);
    await arrive('unlisted', 'share_events = false');
    // The visible person comes last and acts as a marker: once this message is in, messages about
    // the three earlier arrivals should have come too, so there is no need to wait a fixed time
    // for nothing to happen.
    const open = await arrive('in_the_open', `identity_mode = 'public'`);
    while (!received.includes(open)) await new Promise((next) => setTimeout(next, 20));
    // Exact equality also fails on a hidden id that came before the marker.
    expect(received).toEqual([open]);
  });

  test('rounds positions to a kilometre and deletes those of hidden users', async () => {
    const storedCheckins = await backend.sql(
      'select user_id, lat, lon from live_checkins where event_id = $1',
      [night],
    );
    expect(storedCheckins).toHaveLength(3);
    for (const row of storedCheckins) {
      const open = row.user_id === anna.id;
      // Two decimals of latitude are steps of about 1.1 km. Hidden users keep their row, which the
      // counts need, but without coordinates.
      expect(row).toEqual({ user_id: row.user_id, lat: open ? -26.2 : null, lon: open ? 28.04 : null });
    }
  });

  test('lists ghosts under a stable alias and omits hidden celebrities', async () => {
    // An earlier visit gives access to the list of attendees.
    const checked_in_at = new Date(Date.now() - 7 * 3_600_000);
    // At seven hours old, the visit opens the lists to Ben without putting him on them. Both
    // therefore hold two entries: Anna and the ghost's alias.
    const visit = await backend.insert('live_checkins', { event_id: night, user_id: ben.id, checked_in_at });
    for (const list of ['event_attendees', 'event_presence']) {
      const listedUsers = await unwrap(ben.client.rpc(list, { p_event_id: night }));
      // The alias is two capitalised words run together, in the form of "QuietRiver".
      expect(listedUsers.map((row: any) => row.profiles.username)).toEqual(
        expect.arrayContaining(['anna', expect.stringMatching(/^[A-Z][a-z]+[A-Z][a-z]+$/)]),
      );
      expect(listedUsers).toHaveLength(2);
      const masked = listedUsers.find((row: any) => row.user_id !== anna.id);
      expect(JSON.stringify(masked)).not.toMatch(new RegExp(`${ghost.id}|"ghost"_`));
      expect(masked.profiles.vibe_score).toBeNull();
      // A second call has to return the same masked id, otherwise a page couldn't recognise the
      // person when it reloads.
      expect(
        (await unwrap(ben.client.rpc(list, { p_event_id: night }))).map((r: any) => r.user_id),
      ).toContain(masked.user_id);
    }
    // The ghost finds their own real id in the list, not the alias.
    const toGhost = await unwrap(ghost.client.rpc('event_presence', { p_event_id: night }));
    expect(toGhost.map((row: any) => row.user_id)).toContain(ghost.id);
    // The tests that follow expect three visits at this event again.
    await backend.sql('delete from live_checkins where id = $1', [visit]);
  });

  test("organisers see all visits, but no hidden user's name", async () => {
    const visits = await unwrap(organiser.client.rpc('event_touchdowns', { p_event_ids: [night] }));
    // An object with a length is enough for toMatchObject to check the size of an array without
    // naming the aliases in it.
    expect(visits).toMatchObject({ events: [night], people: { length: 3 }, visits: { length: 3 } });
    expect(JSON.stringify(visits)).toContain(anna.id);
    expect(JSON.stringify(visits)).not.toMatch(new RegExp(`${ghost.id}|${star.id}`));
    expect(await unwrap(organiser.client.rpc('owner_attendance'))).toMatchObject([
      {
        events: expect.arrayContaining([expect.objectContaining({ id: night, attendees: 3 })]),
      },
    ]);
    // Someone outside the team gets empty lists, not an error.
    expect(await unwrap(ben.client.rpc('event_touchdowns', { p_event_ids: [night] }))).toEqual({
      events: [],
      people: [],
      visits: [],
    });
    // Visible guests who were checked in without a Touch Down are named too, because the guest list shows
    // them anyway.
    const scanned = await postEvent({ event_date: daysAhead(0) });
    await rsvpGoing(anna, scanned);
    await unwrap(checkIn(organiser, anna.username, scanned));
    const byDoor = () => unwrap(organiser.client.rpc('event_touchdowns', { p_event_ids: [scanned] }));
    expect(await byDoor()).toMatchObject({ people: [anna.id], visits: { length: 1 } });
    // The alias differs from event to event.
    const quiet = await postEvent();
    // Anna's profile is visible, but this row carries ghost mode, so she appears under an alias at
    // this event only.
    await backend.insert('live_checkins', { event_id: quiet, user_id: anna.id, identity_mode: 'ghost' });
    const quietVisits = await unwrap(organiser.client.rpc('event_touchdowns', { p_event_ids: [quiet] }));
    expect(quietVisits).toMatchObject({ events: [quiet], people: { length: 1 }, visits: { length: 1 } });
    // The first entry of people is her alias here. It must not turn up in the lists of the other
    // two events, where it could be matched with her name.
    expect(JSON.stringify([visits, await byDoor()])).not.toContain(quietVisits.people[0]);
    expect(await byDoor()).toMatchObject({ people: [anna.id] });
    // A team member who scans tickets counts as an attendee too, as on the event page.
    await rsvpGoing(ben, scanned);
    await backend.insert('event_roles', { event_id: scanned, user_id: ben.id, role: 'scanner' });
    await backend.insert('live_checkins', { event_id: scanned, user_id: anna.id });
    // Anna has both a scan and a Touch Down but counts once. Ben, with an RSVP and the scanner
    // role, is the second.
    expect(await unwrap(organiser.client.rpc('event_counts', { p_event_id: scanned }))).toMatchObject({
      came: 2,
    });
    expect(await unwrap(organiser.client.rpc('owner_attendance'))).toMatchObject([
      { events: expect.arrayContaining([expect.objectContaining({ id: scanned, attendees: 2 })]) },
    ]);
  });

  test('a Touch Down records crossed paths with visible users and a stamp', async () => {
    await unwrap(
      ben.client.rpc('check_in_live', { p_event_id: night, p_user_id: ben.id, p_lat: -26.2, p_lon: 28.04 }),
    );
    const readCrossedPaths = async ({ id, client }: Person) =>
      (await unwrap(client.rpc('get_crossed_paths', { p_user_id: id }))).map((row: any) => row.user_id);
    // Ben crosses paths with Anna alone, as the ghost and the star stay out. Anna's list is
    // checked loosely because she has also met people in earlier tests.
    expect([await readCrossedPaths(ben), await readCrossedPaths(anna)]).toEqual([
      [anna.id],
      expect.arrayContaining([ben.id]),
    ]);
    // A single stamp is expected, although an earlier visit by Ben to the same event was inserted
    // and deleted above.
    expect(await backend.sql('select title from event_stamps where user_id = $1', [ben.id])).toEqual([
      { title: 'Rooftop jazz' },
    ]);
  });

  describe('current attendees', () => {
    let party: string;
    let people: Person[];
    const touchDown = (who: Person) =>
      unwrap(who.client.from('live_checkins').insert({ event_id: party, user_id: who.id }));
    const give = (from: Person, to: Person) =>
      unwrap(from.client.rpc('send_path_star', { p_from: from.id, p_to: to.id, p_event_id: party }));
    // Maps the people one user sees at an event to whether they are starred and matched. The keys
    // double as the list of who is present, and a hidden person's key is an alias instead of the
    // real id.
    const visible = async (who: Person, event = party) =>
      Object.fromEntries(
        (await unwrap(who.client.rpc('event_presence', { p_event_id: event }))).map((row: any) => [
          row.user_id,
          [row.is_starred, row.is_match],
        ]),
      );
    // Event and people are new for each test, so changes to them don't carry over. The random part
    // of the names avoids clashes between tests.
    beforeEach(async () => {
      party = await postEvent({ event_date: daysAhead(0) });
      people = await Promise.all([0, 1, 2].map(() => backend.person(`at${randomUUID().slice(0, 8)}`)));
      for (const who of people) await touchDown(who);
    });

    test('can touch down again on a festival’s second day', async () => {
      const [anna] = people;
      // Postgres evaluates both expressions with the old values, so an event on the 10th now runs
      // from the 8th to the 11th.
      await backend.sql(
        'update events set event_date = event_date - 2, end_date = event_date + 1 where id = $1',
        [party],
      );
      const isHere = async () =>
        (await unwrap(anna.client.rpc('own_marks', { p_event_ids: [party] })))[0].is_here;
      expect(await isHere()).toBe(true);
      await backend.sql(
        `update live_checkins set checked_in_at = checked_in_at - interval '1 day', expires_at = now() - interval '8 hours'
         where event_id = $1`,
        [party],
      );
      // Once her own presence has lapsed, a viewer gets an empty list, not an error.
      expect([await isHere(), await visible(people[1])]).toEqual([false, {}]);
      const again = { event_id: party, user_id: anna.id };
      // The first row for this event and user still exists, and ignoreDuplicates makes the upsert
      // skip a conflict, so the renewal has to happen in the database. The second round stands for
      // a repeated request and must change nothing more.
      for (const _ of [1, 2])
        await unwrap(
          anna.client
            .from('live_checkins')
            .upsert(again, { onConflict: 'event_id,user_id', ignoreDuplicates: true }),
        );
      expect([await isHere(), Object.keys(await visible(people[1]))]).toEqual([true, [anna.id]]);
      // Others still find Anna by the first day's Touch Down.
      const ago = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
      // The window from 25 to 23 hours ago surrounds the first tap, which was moved back by one
      // day.
      const visitors = await unwrap(
        people[1].client.rpc('who_was_there', { p_from: ago(25), p_to: ago(23) }),
      );
      expect(visitors.map(({ id }: Person) => id)).toContain(anna.id);
      const stamps =
        "select touched_down_at < now() - interval '20 hours' as first from event_stamps where user_id = $1";
      // Still one stamp, with the time of the first day. The second Touch Down neither adds one
      // nor moves its time.
      expect(await backend.sql(stamps, [anna.id])).toEqual([{ first: true }]);
      // One person is present again, but the total stays at 3 because it counts visitors and not
      // taps.
      expect(
        await backend.sql('select here_count, touchdown_count from events where id = $1', [party]),
      ).toEqual([{ here_count: 1, touchdown_count: 3 }]);
      // Deleting the Touch Down leaves the stamp in place.
      await unwrap(anna.client.from('live_checkins').delete().eq('event_id', party));
      expect(await backend.sql(stamps, [anna.id])).toEqual([{ first: true }]);

      // A Touch Down that was sent after its user had disappeared doesn't reveal the second day.
      const [, hiddenUser] = people;
      // Taken before disappearing, so the tap is older than the departure although it is sent
      // later.
      const checked_in_at = new Date().toISOString();
      await unwrap(hiddenUser.client.rpc('panic_disappear'));
      // The outcome isn't unwrapped, since a refusal and a silent skip are equally acceptable.
      // What matters is that no recent row exists afterwards; twelve hours separate a new tap from
      // the one of the day before.
      await hiddenUser.client
        .from('live_checkins')
        .upsert(
          { event_id: party, user_id: hiddenUser.id, checked_in_at },
          { onConflict: 'event_id,user_id', ignoreDuplicates: true },
        );
      expect(
        await backend.sql(
          `select from live_checkins where user_id = $1 and checked_in_at > now() - interval '12 hours'`,
          [hiddenUser.id],
        ),
      ).toEqual([]);
    });

    test('can touch down again after six hours, notifying the host once', async () => {
      const [anna, friend] = people;
      // The event runs from eight hours ago to three hours ahead, so a tap seven hours ago still
      // falls within it. Calculating dates and times together in the database keeps this right
      // across midnight.
      await backend.sql(
        `update events set (event_date, event_time, end_date, end_time) = (
           select begun::date, to_char(begun, 'HH24:MI'), over::date, to_char(over, 'HH24:MI')
           from (select app.local_time() - interval '8 hours' as begun, app.local_time() + interval '3 hours' as over) t)
         where id = $1`,
        [party],
      );
      const ring = () =>
        unwrap(anna.client.rpc('send_notification', { p_type: 'checkin', p_subject_id: party }));
      const isThere = async () => [
        anna.id in (await visible(friend)),
        (await unwrap(anna.client.rpc('own_marks', { p_event_ids: [party] })))[0].is_here,
      ];
      const again = () =>
        unwrap(
          anna.client
            .from('live_checkins')
            .upsert(
              { event_id: party, user_id: anna.id, checked_in_at: new Date().toISOString() },
              { onConflict: 'event_id,user_id', ignoreDuplicates: true },
            ),
        );
      await ring();
      // The expiry always stays three hours ahead, so only the age of the tap can end the
      // presence: five hours keeps it, seven hours ends it.
      const age = (hours: number) =>
        backend.sql(
          `update live_checkins set checked_in_at = now() - $2 * interval '1 hour', expires_at = now() + interval '3 hours'
           where user_id = $1`,
          [anna.id, hours],
        );
      await age(5);
      expect(await isThere()).toEqual([true, true]);
      await age(7);
      expect(await isThere()).toEqual([false, false]);
      await backend.runJobs();
      // The jobs have run by now, so renewing must also work after they have processed the lapsed
      // visit. Doing it twice must not count Anna twice: she and the other two make 3.
      for (const _ of [1, 2]) await again();
      await ring();
      expect(await isThere()).toEqual([true, true]);
      expect(await readStoredEvent(party)).toMatchObject({ here_count: 3, touchdown_count: 3 });
      expect(
        await backend.sql(`select from notifications where type = 'checkin' and event_id = $1`, [party]),
      ).toHaveLength(1);
    });

    test('return to the first event after another one, unless blocked there', async () => {
      const [anna, friend] = people;
      const [first, otherEvent] = [party, await postEvent({ event_date: daysAhead(0) })];
      const checked_in_at = new Date(Date.now() - 7 * 3_600_000);
      // The friend needs a visit to the other event to see who is there. Being seven hours old, it
      // doesn't end the friend's newer presence at the first one.
      await backend.insert('live_checkins', { event_id: otherEvent, user_id: friend.id, checked_in_at });
      const go = (event_id: string) =>
        anna.client
          .from('live_checkins')
          .upsert(
            { event_id, user_id: anna.id, checked_in_at: new Date().toISOString() },
            { onConflict: 'event_id,user_id', ignoreDuplicates: true },
          );
      /** Returns whether another attendee and Anna's own page show her at the event. */
      const isAt = async (event: string) => [
        anna.id in (await visible(friend, event)),
        (await unwrap(anna.client.rpc('own_marks', { p_event_ids: [event] })))[0].is_here,
      ];
      await unwrap(go(otherEvent));
      expect([await isAt(first), await isAt(otherEvent)]).toEqual([
        [false, false],
        [true, true],
      ]);
      // Anna already has a row for this event, so the upsert meets a conflict here and still has
      // to bring her back.
      await unwrap(go(first));
      expect([await isAt(first), await isAt(otherEvent)]).toEqual([
        [true, true],
        [false, false],
      ]);
      const [{ author_id }] = await backend.sql('select author_id from events where id = $1', [otherEvent]);
      await backend.insert('user_blocks', { blocker_id: author_id, blocked_id: anna.id });
      // 42501 is the Postgres code for insufficient privilege.
      expect((await go(otherEvent)).error).toMatchObject({ code: '42501' });
      // The refused attempt must not end her presence at the event where she is.
      expect(await isAt(first)).toEqual([true, true]);
    });

    test('stars stay secret until they are mutual, and never reveal hidden users', async () => {
      const [kea, lwazi, shy] = people;
      await give(kea, lwazi);
      await give(shy, lwazi);
      const none = [false, false];
      // Two people have starred Lwazi by now, yet nobody is marked. Reading the table directly
      // doesn't reveal it either.
      expect(await visible(lwazi)).toEqual({ [kea.id]: none, [lwazi.id]: none, [shy.id]: none });
      expect(await unwrap(lwazi.client.from('path_stars').select())).toEqual([]);
      await give(lwazi, kea);
      expect((await visible(lwazi))[kea.id]).toEqual([true, true]);
      expect((await visible(kea))[lwazi.id]).toEqual([true, true]);
      // Shy enters ghost mode. Lwazi knows the id from another day, and gives a star.
      await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [shy.id]);
      // Shy had already starred Lwazi, so this makes the star mutual. A match mark on the alias
      // would show who is behind it.
      await give(lwazi, shy);
      // Taking out the two known ids leaves the alias in otherMarks. It must be a single entry
      // without any mark.
      const { [kea.id]: match, [lwazi.id]: ownMarks, ...otherMarks } = await visible(lwazi);
      expect([match, ownMarks, Object.values(otherMarks)]).toEqual([[true, true], none, [none]]);
      expect(otherMarks).not.toHaveProperty(shy.id);
    });

    test('exclude blocked, departed and absent users, and everyone after the event', async () => {
      const [kea, lwazi, late] = people;
      const early = await backend.person(`at${randomUUID().slice(0, 8)}`);
      // The expiry lies in the future, so this person can be left out only because the tap is more
      // than six hours old.
      await backend.sql(
        `insert into live_checkins (event_id, user_id, checked_in_at, expires_at)
         values ($1, $2, now() - interval '7 hours', now() + interval '7 hours')`,
        [party, early.id],
      );
      // One block has to hide both people from each other, as the next two checks show.
      await unwrap(kea.client.from('user_blocks').insert({ blocker_id: kea.id, blocked_id: lwazi.id }));
      expect(Object.keys(await visible(kea))).not.toContain(lwazi.id);
      expect(Object.keys(await visible(lwazi))).not.toContain(kea.id);
      await backend.sql(
        `update live_checkins set expires_at = now() - interval '1 minute' where user_id = $1`,
        [late.id],
      );
      // Kea is left alone in her own list: one person is blocked, one has expired and one came too
      // long ago.
      expect(Object.keys(await visible(kea))).toEqual([kea.id]);
      // The count on the event card includes blocked users too.
      await backend.runJobs();
      // Kea and the blocked Lwazi make 2. The other two no longer count as present.
      expect(await readStoredEvent(party)).toMatchObject({ here_count: 2 });
      // Gives the event an end the stated time ago in local time, with its start at midnight of
      // that day. The list is expected to outlast the end by 50 minutes but not by 70.
      const end = async (ago: string) => {
        await backend.sql(
          `update events set (event_date, event_time, end_date, end_time) = (
            select at::date, '00:00', at::date, to_char(at, 'HH24:MI')
            from (select now() at time zone 'Africa/Johannesburg' - $2::interval as at) it) where id = $1`,
          [party, ago],
        );
        return Object.keys(await visible(kea));
      };
      expect([await end('50 minutes'), await end('70 minutes')]).toEqual([[kea.id], []]);
    });

    // The actions are functions because the table is built before beforeEach has created the event
    // and its people. A row without a third entry expects the kind 'presence'.
    test.each<[string, (kea: Person, lwazi: Person) => Promise<unknown>, string?]>([
      [
        'a user checks in',
        async () => touchDown(await backend.person(`new${randomUUID().slice(0, 8)}`)),
        'arrivals',
      ],
      ['a user leaves', (kea) => unwrap(kea.client.from('live_checkins').delete().eq('user_id', kea.id))],
      [
        'a user switches to ghost mode',
        (kea) => unwrap(kea.client.from('profiles').update({ identity_mode: 'ghost' }).eq('id', kea.id)),
      ],
      [
        'a user blocks another',
        (kea, lwazi) =>
          unwrap(kea.client.from('user_blocks').insert({ blocker_id: kea.id, blocked_id: lwazi.id })),
      ],
      ['two users star each other', async (kea, lwazi) => [await give(kea, lwazi), await give(lwazi, kea)]],
    ])('updates open pages when %s', async (_, act, kind = 'presence') => {
      const kinds = await backend.newsOf(`event:${party}`, () => act(people[0], people[1]));
      // Further kinds may be sent along with the expected one.
      expect(kinds).toContain(kind);
    });
  });
});
