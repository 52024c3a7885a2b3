/*
 * The tests here change, move and cancel nights of recurring events in a real database and check
 * both the nights that result and what guests are told. Nights form a chain through
 * `next_event_id`; a test posts the first one with `postEvent`, changes it through the
 * `update_event`, `cancel_event` or `delete_event` RPC, and then follows that link or lists the
 * chain with `nightsOf`. Where an RPC call passes `p_only_this_date`, true limits the change to
 * one night. Notifications are read back per night and guest. The people are shared by the tests,
 * so some tests remove the notifications or quota they used up.
 */
import { randomUUID } from 'node:crypto';
import type { Person } from '../../server/testing';
import {
  addRsvp,
  anna,
  backend,
  ben,
  CUSTOM_DATES,
  host,
  notificationsOf,
  postEvent,
  SATURDAY,
  setUpEventChanges,
  stranger,
  team,
  updateEvent,
} from './eventChangeSetup';

setUpEventChanges();

// Each cancelled night's notification names the night after it, so moving that night has to
// rewrite all 8000 bodies. The statement timeout turns a slow rewrite into a failed test.
test('moves the next night at once, even with thousands of notified guests', async () => {
  const weekly = { is_recurring: true, recurrence_type: 'weekly' };
  const event = await postEvent({ ...weekly, event_date: SATURDAY });
  const off = await postEvent({ ...weekly, status: 'cancelled', next_event_id: event });
  await backend.sql(
    `insert into notifications (recipient_id, event_id, type, subject_id, body)
     select $1, $2, 'event_cancelled', gen_random_uuid(), 'Next: Sunday' from generate_series(1, 8000)`,
    [anna.id, off],
  );
  // `set local` lasts only until the commit, so the limit can't leak into later queries on the
  // connection. Postgres takes several statements in one string only without bound parameters,
  // which is why the id is written into the text.
  await backend.sql(
    `begin; set local statement_timeout = '2s'; update events set event_date = event_date + 1 where id = '${event}'; commit`,
  );
  // `toMatchObject` also compares array lengths, so the single element shows that all guests have
  // the same text and no row was left with a different one.
  expect(
    await backend.sql(`select distinct body from notifications where event_id = $1`, [off]),
  ).toMatchObject([{ body: expect.stringContaining('Next: ') }]);
  await backend.sql('delete from notifications where event_id = $1', [off]);
});

test('can suspend a host with two years of weekly events', async () => {
  const { id } = await backend.person('weekly_host');
  // n runs from 1 to 104, which gives one night per week from 2026-01-09 to 2027-12-31.
  await backend.sql(
    `insert into events (author_id, title, event_date, is_recurring)
     select $1, 'Weekly', date '2026-01-02' + 7 * n, true from generate_series(1, 104) n`,
    [id],
  );
  // Links each night to the one seven days later. The last night finds no partner in the join and
  // keeps an empty link.
  await backend.sql(
    `update events e set next_event_id = next.id from events next
     where e.author_id = $1 and next.author_id = $1 and next.event_date = e.event_date + 7`,
    [id],
  );
  // One of the nights was cancelled.
  await backend.sql(
    `insert into notifications (recipient_id, event_id, type)
     select $1, id, 'event_cancelled' from events where author_id = $2 order by event_date limit 1`,
    [anna.id, id],
  );
  await backend.sql(`begin; set local statement_timeout = '4s'; select app.remove_person('${id}'); commit`);
  // An empty select list still returns one empty object per row, so this fails if even one night
  // is still visible. Nights that were hidden and nights that were deleted both pass.
  expect(await backend.sql('select from events where author_id = $1 and not auto_hidden', [id])).toEqual([]);
});

test('a host who assigned large teams can still cancel one date', async () => {
  const event_id = await postEvent({ is_recurring: true, recurrence_type: 'weekly' });
  await backend.insert('event_roles', { event_id, user_id: team.id, role: 'scanner' });
  // Charges the host's quota for `event_roles` beforehand. Cancelling one date gives the next
  // night its own team rows, and that copy must not be refused because of the roles the host has
  // already assigned.
  await backend.sql(`select app.consume_quota($1, 'event_roles', '1 hour', 60)`, [host.id]);
  await host.client
    .rpc('cancel_event', { p_event_id: event_id, p_caller_id: host.id, p_only_this_date: true })
    .throwOnError();
  expect(
    await backend.sql(
      `select r.user_id from events night join event_roles r on r.event_id = night.next_event_id where night.id = $1`,
      [event_id],
    ),
  ).toEqual([{ user_id: team.id }]);
  // Later tests use the same host, who would otherwise start with this quota charged.
  await backend.sql(`delete from app.quotas where user_key = $1 and resource = 'event_roles'`, [host.id]);
});

test('cancelling one date posts the next at once; cancelling all ends the series', async () => {
  const weekly = { is_recurring: true, recurrence_type: 'weekly' };
  // `friday` is one week from today, whatever weekday that is. Being relative to today, it is
  // still ahead whenever the test runs.
  const [{ friday }] = await backend.sql('select (app.today() + 7)::text as friday');
  const event = await postEvent({
    ...weekly,
    event_date: friday,
    rsvp_tiers: '[{"id":"a","sold_out":true},{"id":"b"}]',
  });
  await addRsvp(event, anna);
  const cancel = (p_event_id: string, p_only_this_date: boolean, who = host) =>
    who.client.rpc('cancel_event', { p_event_id, p_caller_id: who.id, p_only_this_date });
  // 42501 is the Postgres code for insufficient privilege. The stranger passes their own id as the
  // caller, so the refusal comes from not being the host. The check after it shows that the
  // refused call posted no next night.
  expect((await cancel(event, true, stranger)).error?.code).toBe('42501');
  // The left join returns a row of nulls when there is no next night. "No next night" therefore
  // reads as `id: null` and not as a missing row. `days` is the distance between the two nights.
  const nextOf = async (id: string) =>
    (
      await backend.sql(
        `select next.*, next.event_date - night.event_date as days from events night
       left join events next on next.id = night.next_event_id where night.id = $1`,
        [id],
      )
    )[0];
  expect(await nextOf(event)).toMatchObject({ id: null });

  expect((await cancel(event, true)).data).toBe(1);
  const next = await nextOf(event);
  // The new night starts with no guests, although Anna had an RSVP for the cancelled one. The tier
  // marked as sold out isn't carried over, so only tier b is left.
  expect(next).toMatchObject({ days: 7, status: 'published', going: 0, rsvp_tiers: [{ id: 'b' }] });
  const [{ body }] = await notificationsOf(event, anna);
  // `\1` requires the same weekday for both dates, as they are exactly a week apart.
  expect(body).toMatch(/^"Piano on the Roof" is off on (\w+), \d+ \w+\. Next: \1, \d+ \w+\.$/);

  // If the recommended next night was cancelled before, another one is recommended.
  const before = await postEvent({ ...weekly, event_date: friday, next_event_id: event });
  // Ben is only on the waiting list, which is enough to be notified.
  await backend.insert('event_waitlist', { event_id: before, user_id: ben.id });
  await cancel(before, true);
  expect(await notificationsOf(before, ben)).toMatchObject([
    { body: expect.stringMatching(/ is off on .* Next: /) },
  ]);

  // Guests to whom the next night was recommended are also notified when it changes.
  await updateEvent(next.id, { event_time: '21:00' });
  // Anna has no RSVP for this night. She hears of the change only because her notification for the
  // first night named it.
  expect(await notificationsOf(next.id, anna)).toMatchObject([{ type: 'event_changed' }]);
  await host.client.rpc('delete_event', { p_event_id: next.id, p_only_this_date: true });
  // There is still exactly one notification for this night: the cancellation has taken the place
  // of the change notice.
  expect(await notificationsOf(next.id, anna)).toMatchObject([{ type: 'event_cancelled' }]);
  const third = await nextOf(next.id);
  expect(third).toMatchObject({ days: 7, status: 'published' });
  // The first night now links to the third one, because the second was cancelled.
  expect(await nextOf(event)).toMatchObject({ id: third.id });
  // The guests' notification is updated too, so that it doesn't name a cancelled date.
  const [{ day }] = await backend.sql(`select to_char($1::date + 14, 'Dy, FMDD Mon') as day`, [friday]);
  // The second night was a week after `friday`, so the third is 14 days after it. `FMDD` drops the
  // leading zero, to match the way the notification writes a date.
  expect(await notificationsOf(event, anna)).toMatchObject([
    { body: expect.stringContaining(`Next: ${day}.`) },
  ]);
  // Without the one-date limit, the cancellation ends the series. The first night's notification
  // then has no date left to name and changes from "Next: ..." to a plain cancellation.
  expect((await cancel(third.id, false)).error).toBeNull();
  expect(await notificationsOf(event, anna)).toMatchObject([
    { body: expect.stringMatching(/has been cancelled/) },
  ]);
  // The jobs are run to show that they don't post another night for a series that has ended.
  await backend.runJobs();
  expect(await nextOf(third.id)).toMatchObject({ id: null });
});

test('only the host can move a single night of a series', async () => {
  const event = await postEvent({ is_recurring: true, recurrence_type: 'weekly' });
  // An existing poster is kept, even if its URL isn't an upload of the host.
  const poster = JSON.stringify([{ url: 'https://elsewhere.example/poster.jpg', type: 'image' }]);
  await backend.sql('update events set media = $2 where id = $1', [event, poster]);
  const move = async (who: Person) => {
    const p_payload = { event_date: '2099-03-08', address: 'The Courtyard' };
    return (await who.client.rpc('update_event', { p_event_id: event, p_payload, p_only_this_date: true }))
      .error?.code;
  };
  // Finds the night and its successor by their poster, so a night that lost its poster would be
  // missing from the result. While `next_event_id` is null, the subquery matches nothing and only
  // the night itself is returned.
  const nights = () =>
    backend.sql(
      `select event_date::text, address from events
       where media = $2 and (id = $1 or id = (select next_event_id from events where id = $1)) order by 1`,
      [event, poster],
    );
  expect(await move(stranger)).toBe('42501');
  expect(await nights()).toHaveLength(1);
  expect(await move(host)).toBeUndefined();
  // The moved night gets the new date and address. The one after it stays on its regular Saturday
  // with the old address, because the change was for one date only.
  expect(await nights()).toEqual([
    { event_date: '2099-03-08', address: 'The Courtyard' },
    { event_date: '2099-03-14', address: 'Sky Deck' },
  ]);
});

// A moved night takes the place of any regular date it covers. In the third case it runs from 12
// to 14 March, so the 14th is replaced and the 21st comes next. In the second it lands on the
// 21st, so the 14th remains, then the 28th. The next night in the chain can therefore have an
// earlier date than the night that links to it.
test.each<[string, object, object, string[]]>([
  ['by a week', {}, { event_date: '2099-03-14' }, ['2099-03-21', '2099-03-28']],
  ['by two weeks', {}, { event_date: '2099-03-21' }, ['2099-03-14', '2099-03-28']],
  [
    'into the next date',
    { end_date: '2099-03-09' },
    { event_date: '2099-03-12', end_date: '2099-03-14' },
    ['2099-03-21', '2099-03-28'],
  ],
])('a night postponed %s replaces another date', async (_, row, p_payload, expectedDays) => {
  let event = await postEvent({ is_recurring: true, recurrence_type: 'weekly', ...row });
  const change = { p_payload, p_only_this_date: true };
  await host.client.rpc('update_event', { p_event_id: event, ...change }).throwOnError();
  // Each pass deletes the night it has just checked, which makes the series post the one after it.
  // The deleted night's row and its link remain, and the next pass starts from them.
  for (const day of expectedDays) {
    const [next] = await backend.sql(
      'select next.id, next.event_date::text as day from events e join events next on next.id = e.next_event_id where e.id = $1',
      [event],
    );
    expect(next.day).toBe(day);
    event = next.id;
    await host.client.rpc('delete_event', { p_event_id: event, p_only_this_date: true }).throwOnError();
  }
});

// The next date is counted from the regular day a night stands for, not from where it was moved. A
// Saturday night moved to Thursday 5 March is followed by the 14th; counting from the 5th would
// bring back the 7th. With custom dates, moving a night to the 20th must not skip the 10th.
test.each<[string, object, string, string]>([
  ['to the Thursday before', { recurrence_days: [6] }, '2099-03-05', '2099-03-14'],
  ['by a week', { recurrence_days: [6] }, '2099-03-14', '2099-03-21'],
  ['past the next custom date', CUSTOM_DATES, '2099-03-20', '2099-03-10'],
  ['a day earlier, with custom dates', CUSTOM_DATES, '2099-03-06', '2099-03-10'],
])("a night moved %s doesn't repeat or skip another date", async (_, schedule, event_date, next) => {
  const event = await postEvent({ is_recurring: true, recurrence_type: 'weekly', ...schedule });
  expect(await updateEvent(event, { event_date, address: 'The Courtyard' })).toBeNull();
  const [night] = await backend.sql(
    `select next.event_date::text, next.address from events e join events next on next.id = e.next_event_id where e.id = $1`,
    [event],
  );
  // Unlike a change to a single night, the new address is expected on the next night too, while
  // its date still follows the schedule.
  expect(night).toEqual({ event_date: next, address: 'The Courtyard' });
});

/**
 * Lists the nights of the series that an event belongs to as "MM-DD status", sorted by full date.
 * The year is cut off, so nights in different years can show the same day.
 */
const nightsOf = async (event: string) =>
  (
    await backend.sql(
      `select event_date::text as day, status from app.nights_of($1) order by event_date, status`,
      [event],
    )
  ).map(({ day, status }) => `${day.slice(5)} ${status}`);

// Moving the night from the 7th to the 14th replaces the regular date there. Moving it back frees
// the 14th, which must then be posted again. In the last case the 14th is also the schedule's end,
// so no later night exists that could stand in for it.
test.each<[string, object, boolean, string[]]>([
  ['of a weekly series', { recurrence_days: [6] }, false, ['03-07', '03-14', '03-21']],
  ['alone', {}, true, ['03-07', '03-14', '03-21']],
  ['before the last one', { recurrence_end_date: '2099-03-14' }, true, ['03-07', '03-14']],
])('undoing a mistyped date %s skips no other date', async (_, row, p_only_this_date, days) => {
  const event = await postEvent({ is_recurring: true, recurrence_type: 'weekly', ...row });
  for (const event_date of ['2099-03-14', SATURDAY])
    await host.client
      .rpc('update_event', { p_event_id: event, p_payload: { event_date }, p_only_this_date })
      .throwOnError();
  expect(await nightsOf(event)).toEqual(days.map((day) => `${day} published`));
});

// The night goes from the 7th to the 14th and then to the 16th. The 14th is free again and gets a
// night of its own, while the 7th stays empty because its night is now on the 16th.
test('restores a replaced date when the night moves on', async () => {
  const event = await postEvent({ is_recurring: true, recurrence_type: 'weekly' });
  for (const event_date of ['2099-03-14', '2099-03-16'])
    await host.client
      .rpc('update_event', { p_event_id: event, p_payload: { event_date }, p_only_this_date: true })
      .throwOnError();
  expect(await nightsOf(event)).toEqual(['03-14 published', '03-16 published', '03-21 published']);
});

test('restores a replaced date when the night moves back', async () => {
  const event = await postEvent({ is_recurring: true, recurrence_type: 'weekly' });
  const move = (event_date: string) =>
    host.client
      .rpc('update_event', { p_event_id: event, p_payload: { event_date }, p_only_this_date: true })
      .throwOnError();
  // With the night on the 21st, the next one is the 14th. Cancelling that must go on to the 28th,
  // as the 21st is already taken.
  await move('2099-03-21');
  const [{ next }] = await backend.sql('select next_event_id as next from events where id = $1', [event]);
  await host.client
    .rpc('cancel_event', { p_event_id: next, p_caller_id: host.id, p_only_this_date: true })
    .throwOnError();
  expect(await nightsOf(event)).toEqual(['03-14 cancelled', '03-21 published', '03-28 published']);
  // Moving back to the 7th frees the 21st, which has to reappear although later nights already
  // exist. The 14th was cancelled on purpose and must stay so.
  await move(SATURDAY);
  expect(await nightsOf(event)).toEqual([
    '03-07 published',
    '03-14 cancelled',
    '03-21 published',
    '03-28 published',
  ]);
});

test("neither reposts a cancelled date nor loses one at the schedule's end", async () => {
  const row = { is_recurring: true, recurrence_type: 'weekly', recurrence_end_date: '2099-03-28' };
  const event = await postEvent(row);
  const move = (p_event_id: string, event_date: string) =>
    host.client
      .rpc('update_event', { p_event_id, p_payload: { event_date }, p_only_this_date: true })
      .throwOnError();
  await move(event, '2099-03-21');
  const [{ next }] = await backend.sql('select next_event_id as next from events where id = $1', [event]);
  // The moved night on the 21st is cancelled first, then the one on the 14th. Both dates are used
  // up, so the only date left before the end is the 28th, and neither cancelled date may be posted
  // again.
  for (const p_event_id of [event, next])
    await host.client
      .rpc('cancel_event', { p_event_id, p_caller_id: host.id, p_only_this_date: true })
      .throwOnError();
  expect(await nightsOf(event)).toEqual(['03-14 cancelled', '03-21 cancelled', '03-28 published']);

  // Here the replaced date is itself the last one. It must return when the night moves on to the
  // 16th, which lies after the schedule's end.
  const short = await postEvent({ ...row, recurrence_end_date: '2099-03-14' });
  for (const day of ['2099-03-14', '2099-03-16']) await move(short, day);
  expect(await nightsOf(short)).toEqual(['03-14 published', '03-16 published']);
});

test('cancelling a Friday event after midnight keeps the Saturday one', async () => {
  // `friday` and `saturday` are yesterday and today, whatever weekdays those are. `days` holds
  // their numbers as Postgres counts them, from 0 for Sunday, so the schedule has a date on both.
  const [{ friday, saturday, days }] = await backend.sql(
    `select (app.today() - 1)::text as friday, app.today()::text as saturday,
       array[extract(dow from app.today() - 1), extract(dow from app.today())]::integer[] as days`,
  );
  const night = { event_date: friday, event_time: '23:59', end_time: '23:59' };
  const event = await postEvent({
    ...night,
    is_recurring: true,
    recurrence_type: 'weekly',
    recurrence_days: days,
  });
  await host.client
    .rpc('cancel_event', { p_event_id: event, p_caller_id: host.id, p_only_this_date: true })
    .throwOnError();
  // The series must go on with today's date and not jump to next week, even though today has
  // already begun.
  expect(await nightsOf(event)).toEqual([`${friday.slice(5)} cancelled`, `${saturday.slice(5)} published`]);
});

test('restores the last replaced date after all others have passed', async () => {
  // The weekly dates are 8 days ago, yesterday and 6 days from now, which is the last one.
  // `before` is the day before that.
  const [day] = await backend.sql(
    `select (app.today() - 8)::text as first, (app.today() - 1)::text as second, (app.today() + 5)::text as before,
       (app.today() + 6)::text as last`,
  );
  // Builds the state directly: the night that stood for the first date now sits on the last one
  // and so replaces it. Its link leads to yesterday's night, which is already over.
  const row = { is_recurring: true, recurrence_type: 'weekly', recurrence_end_date: day.last };
  const over = { event_date: day.second, event_time: '08:00', end_time: '09:00', first_date: day.first };
  const next_event_id = await postEvent({ ...row, ...over });
  const event = await postEvent({ ...row, event_date: day.last, regular_day: day.first, next_event_id });
  // Running the jobs first shows that they add nothing while the moved night covers the last date.
  // Moving it a day earlier frees that date, and the list below expects a night there again.
  await backend.runJobs();
  expect(await updateEvent(event, { event_date: day.before })).toBeNull();
  await backend.runJobs();
  expect(await nightsOf(event)).toEqual(
    [day.second, day.before, day.last].map((date) => `${date.slice(5)} published`),
  );
});

test('notifies once when several stops of a tour are cancelled, naming each', async () => {
  const series_id = randomUUID();
  const durban = await postEvent({ series_id, city: 'Durban' });
  const paarl = await postEvent({ series_id, city: 'Paarl', event_date: '2099-03-14' });
  // Anna has only a row in `event_vibes` for Durban and an RSVP for Paarl. Either one makes her a
  // guest to notify.
  await backend.insert('event_vibes', { event_id: durban, user_id: anna.id });
  await addRsvp(paarl, anna);
  const off = [];
  // The stops are cancelled one after the other because the order decides which notification
  // rings. The first one does, and the second for the same tour arrives silently but still names
  // its own city.
  for (const stop of [durban, paarl]) {
    await host.client.rpc('cancel_event', { p_event_id: stop, p_caller_id: host.id }).throwOnError();
    off.push(...(await notificationsOf(stop, anna)));
  }
  expect(off).toMatchObject([
    {
      body: '"Piano on the Roof", on Sat, 7 Mar in Durban, has been cancelled by the organizer.',
      is_silent: false,
    },
    {
      body: '"Piano on the Roof", on Sat, 14 Mar in Paarl, has been cancelled by the organizer.',
      is_silent: true,
    },
  ]);
});

test('names the year of the next date of a yearly event', async () => {
  const event = await postEvent({
    is_recurring: true,
    recurrence_type: 'annually',
    event_date: '2098-03-07',
  });
  await addRsvp(event, anna);
  await host.client
    .rpc('cancel_event', { p_event_id: event, p_caller_id: host.id, p_only_this_date: true })
    .throwOnError();
  // The next date is in another year than the cancelled one, so "7 Mar" alone would be ambiguous.
  expect(await notificationsOf(event, anna)).toMatchObject([
    { body: expect.stringMatching(/ Next: \w+, 7 Mar 2099\.$/) },
  ]);
});

test('moves a weekly night at once with thousands of notified guests per cancelled night', async () => {
  const event = await postEvent({ is_recurring: true, event_date: '2099-01-01' });
  // Creates 61 daily nights from 2099-01-01. Numbers 45 to 47, which are 15 to 17 February, are
  // cancelled, so the next night for all three is number 48, on 18 February.
  await backend.sql(
    `insert into events (author_id, title, event_date, is_recurring, status)
     select author_id, 'Many', event_date + n, true, case when n between 45 and 47 then 'cancelled' else 'published' end
     from events, generate_series(0, 60) n where id = $1`,
    [event],
  );
  await backend.sql(
    `update events e set next_event_id = next.id from events next
     where (e.title, next.title) = ('Many', 'Many') and next.event_date = e.event_date + 1`,
  );
  const [{ id }] = await backend.sql(
    `select id from events where title = 'Many' and event_date = '2099-01-01'`,
  );
  // The table has to be empty, and the planner's statistics have to say so, for the calls below to
  // cache a plan that suits an empty table.
  await backend.sql('truncate notifications; analyze notifications');
  // One transaction keeps everything on one connection, which matters because cached plans, `set
  // local` and the function counts all belong to a session or transaction.
  const [composed] = await backend.transaction(async (sql) => {
    const moveTo = (day: number) =>
      sql(`update events set event_date = $2 where id = $1`, [id, `2099-04-0${day}`]);
    // Postgres caches plans after five calls, here for an empty table.
    for (let day = 1; day < 9; day++) await moveTo(day);
    await sql(
      `insert into notifications (recipient_id, event_id, type, title, body)
       select $1, e.id, 'event_cancelled', 'Off', 'Off' from events e, generate_series(1, 3000)
       where e.title = 'Many' and e.status = 'cancelled'`,
      [stranger.id],
    );
    // Postgres counts function calls only with this setting. It is switched on after the warm-up
    // moves, so only the last move is counted.
    await sql(`set local track_functions = 'all'`);
    // Takes less than 0.5 s. With the cached plan it would take 20 s.
    await sql(`set local statement_timeout = '6s'`);
    await moveTo(9);
    return sql(
      `select calls::int as texts from pg_stat_xact_user_functions where funcname = 'cancellation_text'`,
    );
  });
  // One text per cancelled night, not per guest.
  expect(composed).toEqual({ texts: 3 });
  const [{ told }] = await backend.sql(
    `select count(*)::integer as told from notifications where body like '"Many" is off on %. Next: Wed, 18 Feb.'`,
  );
  // Three cancelled nights with 3000 notifications each. All were inserted with the body "Off", so
  // the count shows that each one was rewritten.
  expect(told).toBe(9000);
});

test('notifies guests of several nights once when their host leaves', async () => {
  const row = { author_id: team.id, title: 'Two Nights' };
  const nights = [await postEvent(row), await postEvent({ ...row, event_date: '2099-03-14' })];
  for (const night of nights) await addRsvp(night, anna);
  // Reads Anna's notifications for both nights, in the order of `nights`.
  const both = async () => (await Promise.all(nights.map((night) => notificationsOf(night, anna)))).flat();
  const hostArgs = { p_user_id: team.id };
  await team.client.rpc('request_deletion', hostArgs).throwOnError();
  const rings = async () => (await both()).filter(({ is_silent }) => !is_silent).length;
  // Asking for deletion calls off both nights, but only one of the two notifications may ring.
  // Keeping the account changes their text and must not ring again.
  expect(await rings()).toBe(1);
  await team.client.rpc('keep_account', hostArgs).throwOnError();
  expect(await rings()).toBe(1);
  // Anna no longer has an RSVP for the first night, yet she was told that it was off. She must
  // still learn that it takes place, and on which date and time.
  await anna.client.rpc('remove_rsvp', { p_event_id: nights[0], p_user_id: anna.id }).throwOnError();
  await updateEvent(nights[0], { event_date: '2099-03-08' }, team);
  await updateEvent(nights[0], { event_time: '21:30' }, team);
  // Two elements mean that the later changes updated the existing notification and added none. The
  // first text has both the new day and the new time.
  expect((await both()).map(({ body }) => body)).toEqual([
    expect.stringMatching(/takes place after all, on Sun, 8 Mar at 21:30\.$/),
    expect.stringMatching(/takes place after all, on Sat, 14 Mar at 20:00\.$/),
  ]);
});

test('a series has one night per day, and any night can end it', async () => {
  const event = await postEvent({ is_recurring: true, recurrence_type: 'weekly' });
  const change = { p_payload: { address: 'The Courtyard' }, p_only_this_date: true };
  // Changing one date posts the next one, so 14 March now has a night of its own. Moving the first
  // night there is then refused, whereas before that it would have replaced the date.
  await host.client.rpc('update_event', { p_event_id: event, ...change }).throwOnError();
  expect((await updateEvent(event, { event_date: '2099-03-14' }))?.message).toMatch(
    /another date on that day/,
  );
  expect(await nightsOf(event)).toEqual(['03-07 published', '03-14 published']);

  // The chain is now `older`, `over`, `event`. The first two lie in the past, so the next date
  // after `older` must skip `over`.
  const over = await postEvent({ is_recurring: true, event_date: '2026-03-07', next_event_id: event });
  const older = await postEvent({ is_recurring: true, event_date: '2026-02-28', next_event_id: over });
  const dateAfter = async (p_event_id: string) =>
    (await anna.client.rpc('next_date', { p_event_id }).throwOnError()).data;
  expect(await dateAfter(older)).toBe(event);
  await addRsvp(event, anna);
  expect((await stranger.client.rpc('delete_event', { p_event_id: over })).error?.code).toBe('42501');
  // The client retries after a lost response.
  for (const _ of [1, 2])
    await host.client.rpc('cancel_event', { p_event_id: over, p_caller_id: host.id }).throwOnError();
  // The second entry is 7 March 2026 and the third is 7 March 2099. Nights that are over stay
  // published, and the upcoming ones are cancelled, even though the call named a past night.
  expect(await nightsOf(event)).toEqual([
    '02-28 published',
    '03-07 published',
    '03-07 cancelled',
    '03-14 cancelled',
  ]);
  expect(await dateAfter(older)).toBeNull();
  // The notification doesn't recommend a date that is cancelled too.
  expect(await notificationsOf(event, anna)).toMatchObject([
    { body: expect.stringMatching(/has been cancelled/) },
  ]);
});
