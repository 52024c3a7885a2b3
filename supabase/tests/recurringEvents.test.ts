/*
 * These tests check how the background jobs continue a recurring event once a night is over, and
 * which date comes next. `repeating` inserts a weekly night dated a week ago, `backend.runJobs()`
 * posts its successor, and `nightOf` reads either one through `next_event_id`. Dates are relative
 * to today, except in the table for `app.next_night_date`, which needs no stored event. The tests
 * delete their events at the end, because later job runs would continue them and one test counts
 * nights by title.
 */
import { anna, backend, cohost, organiser, setUpEvent, star } from './eventSetup';
import { daysAhead, unwrap } from './helpers';

setUpEvent();

describe('recurring events', () => {
  // Without a match the array is empty, also for a null id. Destructuring or indexing it then
  // gives undefined, which is how a night without a successor shows up below.
  const nightOf = (id: string | null) =>
    backend.sql('select *, event_date::text as day from events where id = $1', [id]);
  // One weekly step from here is today, so by default the jobs post the next night for today.
  const weekAgo = daysAhead(-7);
  // `columns` comes last so that a test can override any default, including the title and the
  // schedule.
  const repeating = (columns: object) =>
    backend.insert('events', {
      author_id: organiser.id,
      title: 'Kwaito Fridays',
      event_date: weekAgo,
      event_time: '20:00',
      is_recurring: true,
      recurrence_type: 'weekly',
      ...columns,
    });

  test('post the next night once, with team and vendors but without RSVPs', async () => {
    const past = await repeating({ secret_act: 'DJ Nobody Knows', secret_reveal_threshold: 50 });
    await backend.insert('event_rsvps', { event_id: past, user_id: anna.id, status: 'going' });
    await backend.insert('event_roles', { event_id: past, user_id: cohost.id, role: 'co_host' });
    const menu = [{ name: 'Kota', price: 45, available: false }, { name: 'Chips' }];
    const stall = { event_id: past, name: 'Kota Corner', menu_items: JSON.stringify(menu) };
    await backend.insert('event_vendors', stall);
    await backend.insert('event_stages', { event_id: past, name: 'Yard' });
    const [followSettings, recommendation] = [
      { notify_lineup: false },
      { route_score: 0.95, route_reason: 'for you' },
    ];
    await backend.insert('event_followers', { event_id: past, user_id: anna.id, ...followSettings });
    await backend.insert('event_traffic_routes', { event_id: past, user_id: anna.id, ...recommendation });
    // Run the jobs concurrently.
    const runJobsOnce = () => backend.sql('select run_jobs()');
    // Three runs at once compete for the same past night. Only one of them may post its successor;
    // the count of two nights by title further down checks that.
    await Promise.all([backend.runJobs(), runJobsOnce(), runJobsOnce()]);
    const [old] = await nightOf(past);
    const [next] = await nightOf(old.next_event_id);
    // The next night starts with the full menu again.
    expect(
      await backend.sql(
        `select v.name, v.menu_items, s.name as stage from event_vendors v join event_stages s using (event_id)
         where event_id = $1`,
        [next.id],
      ),
    ).toEqual([
      { name: 'Kota Corner', menu_items: [{ name: 'Kota', price: 45 }, { name: 'Chips' }], stage: 'Yard' },
    ]);
    // Followers keep their notification settings for the next night.
    expect(
      await backend.sql(
        `select f.user_id, f.notify_lineup, f.notify_updates, r.route_reason
         from event_followers f join event_traffic_routes r using (event_id, user_id) where event_id = $1`,
        [next.id],
      ),
    ).toEqual([{ user_id: anna.id, notify_lineup: false, notify_updates: true, route_reason: 'for you' }]);
    // Keeps only these two nights, since Anna may follow other events.
    const followed = async () =>
      (await unwrap(anna.client.rpc('followed_events')))
        .map(({ id }: any) => id)
        .filter((id: string) => [past, next.id].includes(id));
    // Anna has follower rows for both nights, but only the upcoming one is listed. Unfollowing it
    // must leave the list empty and not bring the past night back.
    expect(await followed()).toEqual([next.id]);
    await anna.client.from('event_followers').delete().eq('event_id', next.id).throwOnError();
    expect(await followed()).toEqual([]);
    expect(old).toMatchObject({ going: 1, day: weekAgo });
    // No RSVPs are carried over, so the new night is back below the threshold of 50 and its secret
    // act reads as masked.
    expect(next).toMatchObject({
      going: 0,
      title: 'Kwaito Fridays',
      day: daysAhead(0),
      secret_act: '▓▓▓▓▓▓',
    });
    const team = () => backend.sql('select user_id, role from event_roles where event_id = $1', [next.id]);
    expect(await team()).toEqual([{ user_id: cohost.id, role: 'co_host' }]);
    // Removing a team member from the past night also removes them from the next one.
    await organiser.client.from('event_roles').delete().eq('event_id', past).throwOnError();
    expect(await team()).toEqual([]);
    expect(await backend.sql(`select from events where title = 'Kwaito Fridays'`)).toHaveLength(2);
    await backend.sql('delete from events where id in ($1, $2)', [past, next.id]);
  });

  test('continue a long batch of next nights in the next run', async () => {
    // Finishes any waiting work first, so that the slow trigger below affects only the two nights
    // of this test.
    await backend.runJobs();
    // Makes posting a next night take over two seconds. The trigger fires only for rows with a
    // `first_date`, which `repeating` doesn't pass, so the two starting nights are inserted
    // without delay.
    await backend.sql(`
      create function slowly() returns trigger language plpgsql as $$ begin perform pg_sleep(2.1); return new; end $$;
      create trigger slowly before insert on events for each row when (new.first_date is not null) execute function slowly()`);
    const nights = [await repeating({}), await repeating({})];
    const readPostedNights = () =>
      backend.sql('select from events where id = any ($1) and next_event_id is not null', [nights]);
    // The count is cumulative. The first run stops after one slow night and leaves the other,
    // which the second run picks up.
    for (const count of [1, 2]) {
      await backend.runJobs();
      expect(await readPostedNights()).toHaveLength(count);
    }
    // `cascade` also drops the trigger that uses the function.
    await backend.sql('drop function slowly cascade');
    await backend.sql(`delete from events where title = 'Kwaito Fridays'`);
  });

  test('add new team members to the next night, but not to earlier ones', async () => {
    const tonight = await repeating({ event_date: daysAhead(1) });
    // Changing a single date posts the next night immediately, without a job run. Both nights
    // therefore exist before anyone follows or joins the team.
    const change = { p_event_id: tonight, p_payload: { event_time: '21:00' }, p_only_this_date: true };
    await organiser.client.rpc('update_event', change).throwOnError();
    const next = (await nightOf(tonight))[0].next_event_id;
    // New followers of this night follow the next one too.
    for (const table of ['event_followers', 'sport_event_followers']) {
      const follow = { event_id: tonight, user_id: anna.id, notify_results: false };
      await anna.client.from(table).upsert(follow, { onConflict: 'event_id,user_id' }).throwOnError();
      expect(await backend.sql(`select notify_results from ${table} where event_id = $1`, [next])).toEqual([
        { notify_results: false },
      ]);
    }
    const team = (event_id: string) =>
      backend.sql('select user_id, role from event_roles where event_id = $1 order by role', [event_id]);
    // Cohost joins the team of the earlier night and Anna that of the later one. A role passes on
    // to the next night but not back, so the earlier team keeps one member and the later one has
    // two.
    for (const [event_id, { id: user_id }, role] of [
      [tonight, cohost, 'scanner'],
      [next, anna, 'vip_manager'],
    ] as const) {
      await backend.insert('event_rsvps', { event_id, user_id, status: 'going' });
      await organiser.client.from('event_roles').insert({ event_id, user_id, role }).throwOnError();
    }
    const scanner = { user_id: cohost.id, role: 'scanner' };
    expect(await team(tonight)).toEqual([scanner]);
    const vips = { user_id: anna.id, role: 'vip_manager' };
    expect(await team(next)).toEqual([scanner, vips]);
    // A helper who isn't going to the next night isn't added to its team.
    await backend.insert('event_rsvps', { event_id: tonight, user_id: star.id, status: 'going' });
    // An explicit "not going" for the next night outweighs the new role on the earlier one, so its
    // team stays as it was.
    await backend.insert('event_rsvps', { event_id: next, user_id: star.id, status: 'not_going' });
    const helper = { event_id: tonight, user_id: star.id, role: 'moderator' };
    await organiser.client.from('event_roles').insert(helper).throwOnError();
    expect(await team(next)).toEqual([scanner, vips]);
    await backend.sql('delete from events where id in ($1, $2)', [tonight, next]);
  });

  test('post the next night only after the host keeps their account', async () => {
    const leaver = await backend.person('leaving_host');
    const ownArgs = { p_user_id: leaver.id };
    const [coming, over] = [
      await repeating({ author_id: leaver.id, event_date: daysAhead(2) }),
      await repeating({ author_id: leaver.id }),
    ];
    // Follows the link and reads the night behind it, or gives undefined if none was posted.
    const next = async (id: string) => (await nightOf((await nightOf(id))[0].next_event_id))[0];
    await leaver.client.rpc('request_deletion', ownArgs).throwOnError();
    // Puts the coming night in the past while the deletion is pending, as if the days had gone by.
    await backend.sql('update events set event_date = $2 where id = $1', [coming, daysAhead(-2)]);
    await backend.runJobs();
    expect([await next(coming), await next(over)]).toEqual([undefined, undefined]);
    await leaver.client.rpc('keep_account', ownArgs).throwOnError();
    await backend.runJobs();
    // The next dates count from the changed days: 2 days ago plus 7 is 5 days ahead, and 7 days
    // ago plus 7 is today. The first night itself stays cancelled, because its date passed while
    // the host was leaving.
    expect(await next(coming)).toMatchObject({ status: 'published', day: daysAhead(5) });
    expect(await next(over)).toMatchObject({ status: 'published', day: daysAhead(0) });
    expect((await nightOf(coming))[0].status).toBe('cancelled');
    await backend.sql('delete from auth.users where id = $1', [leaver.id]);
  });

  test('skip dates that have already passed', async () => {
    // The next weekly date would be today, but a night from 00:00 to 00:01 is already over. The
    // jobs must go on to the date a week from now.
    const id = await repeating({ event_time: '00:00', end_time: '00:01' });
    await backend.runJobs();
    expect((await nightOf((await nightOf(id))[0].next_event_id))[0].day).toBe(daysAhead(7));
    await backend.sql('delete from events where title = $1', ['Kwaito Fridays']);
  });

  test("a failed next night doesn't block other events", async () => {
    // The limit is lifted only to store a title of 9000 characters. Copying that title for the
    // next night has to fail, which stands for any error while posting a single night.
    await backend.sql('drop trigger t10_check_limits on events');
    const odd = await repeating({ title: 'x'.repeat(9000) });
    await backend.sql('select app.guard_every_table()');
    // The only custom date is the night's own, so the list has nothing left to post.
    const used = await repeating({ recurrence_type: 'custom', recurrence_dates: [weekAgo] });
    // Anna inserts this event through her own client, with a date that doesn't exist. It is dated
    // today at first and then moved into the past below, so that the jobs have to deal with it.
    const { data: planted } = await anna.client
      .from('events')
      .insert({
        title: 'Never',
        event_date: daysAhead(0),
        is_recurring: true,
        recurrence_type: 'custom',
        recurrence_dates: ['2099-99-99'],
      })
      .select('id')
      .single();
    await backend.sql('update events set event_date = $2 where id = $1', [planted!.id, weekAgo]);
    // This valid series is created last. It gets its next night only if the three before it
    // neither stop the run nor undo its work.
    const validSeries = await repeating({});
    await backend.runJobs();
    const next = async (id: string) => (await nightOf(id))[0].next_event_id;
    expect([await next(odd), await next(used), await next(planted!.id)]).toEqual([null, null, null]);
    expect(await next(validSeries)).toBeTruthy();
    await backend.sql('delete from events where id = any ($1)', [
      [odd, used, planted!.id, validSeries, await next(validSeries)],
    ]);
  });

  // Each case breaks one condition for posting: the night was cancelled, the next date (today) is
  // after the last day, or the night isn't over yet.
  test.each([
    ['called off', { status: 'cancelled' }],
    ['past its last day', { recurrence_end_date: daysAhead(-1) }],
    ['still to come', { event_date: daysAhead(1) }],
  ])('a series that is %s posts no further nights', async (_, columns) => {
    const id = await repeating(columns);
    await backend.runJobs();
    expect((await nightOf(id))[0].next_event_id).toBeNull();
    await backend.sql('delete from events where id = $1', [id]);
  });

  // The columns are the type, the first date, the date to search after, further settings and the
  // result. Steps count from the first date: a monthly event from 31 January returns to 31 March
  // after a shortened February. With Friday and Saturday every second week, Saturday 7 March leads
  // to Friday the 20th. Custom dates may be unsorted, and entries that aren't real dates are
  // ignored. The interval has no effect on yearly events, and 1000 months gives no date at all.
  test.each([
    ['weekly', '2026-03-06', '2026-03-06', {}, '2026-03-13'],
    ['weekly', '2026-03-06', '2026-03-06', { recurrence_days: [5, 6] }, '2026-03-07'],
    ['weekly', '2026-03-06', '2026-03-07', { recurrence_days: [5, 6], recurrence_interval: 2 }, '2026-03-20'],
    ['monthly', '2026-01-31', '2026-02-28', {}, '2026-03-31'],
    ['annually', '2024-02-29', '2026-02-28', {}, '2027-02-28'],
    ['daily', '2026-03-06', '2026-03-08', { recurrence_interval: 3 }, '2026-03-09'],
    ['custom', '2026-03-06', '2026-03-06', { recurrence_dates: ['2026-05-01', '2026-04-01'] }, '2026-04-01'],
    ['custom', '2026-03-06', '2026-05-01', { recurrence_dates: ['2026-05-01', 'soon', '2027-02-30'] }, null],
    ['annually', '2026-03-06', '2026-03-06', { recurrence_interval: 2 }, '2027-03-06'],
    ['monthly', '2026-03-06', '2026-03-06', { recurrence_interval: 1000 }, null],
  ])(
    '%s from %s: after %s with %j, the next date is %s',
    async (recurrence_type, event_date, after, columns, next) => {
      // `jsonb_populate_record` builds an `events` row in memory. Columns missing from the JSON
      // are null, so the function is tested without storing an event or applying column defaults.
      const [{ day }] = await backend.sql(
        `select app.next_night_date(jsonb_populate_record(null::events, $1), $2)::text as day`,
        [JSON.stringify({ recurrence_type, event_date, ...columns }), after],
      );
      expect(day).toBe(next);
    },
  );
});
