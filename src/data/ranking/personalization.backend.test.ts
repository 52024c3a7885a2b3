/*
 * Runs the ranking modules and their neighbours for events, people, progress and economy against a
 * test backend, then compares return values with the stored rows. SQL statements prepare data
 * directly, while the calls under test act as the person who is signed in. Accounts, rows and the
 * sign-in carry over from one test to the next, so the order matters: the taste check after a
 * failed read relies on RSVPs stored earlier, and the last test signs in as someone else.
 */
import { testBackend, waitUntil } from '../../core/backend/testing';
import { addDays, instantAt, localDay } from '../../core/time/time';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;
let me: Person;
let host: Person;
let fan: Person;
/**
 * Used as the ID of an event or tour that has no row, to see how calls deal with a missing target.
 */
const gone = '00000000-0000-4000-8000-000000000000';

/**
 * Inserts an event directly and returns its ID. By default the host is the author and the event
 * takes place in two days, which is inside the weekly agenda. `values` can replace these defaults
 * or add columns.
 */
const post = async (title: string, values: Record<string, unknown> = {}): Promise<string> => {
  const row: Record<string, unknown> = {
    author_id: host.id,
    title,
    event_date: addDays(localDay(), 2),
    ...values,
  };
  // Keys and values of one object come in the same order, so the column list matches the
  // placeholders: three columns give $1, $2, $3.
  const columns = Object.keys(row);
  const [{ id }] = await world.backend.sql(
    `insert into events (${columns}) values (${columns.map((_, index) => `$${index + 1}`)}) returning id`,
    Object.values(row),
  );
  return id;
};

// Several tests provoke failures on purpose, such as a read from a renamed table. The mock keeps
// logged errors out of the test output.
beforeEach(() => jest.spyOn(console, 'error').mockImplementation(() => {}));
beforeAll(async () => {
  me = await world.backend.person('thandi');
  host = await world.backend.person('dj_sipho');
  fan = await world.backend.person('lerato');
  await world.app.signIn(me);
});

// Both views of the first event merge into one row: 500 + 700 = 1200 ms with a view count of 1.
// The 300 ms of the other event don't show up in its dwell time, but opening it is recorded.
test('sends the collected views once per event', async () => {
  const { recordEventView, flushEventViews } = await import('./personalizationEngine');
  const [seen, opened] = [await post('Seen'), await post('Opened')];
  recordEventView(seen, 500);
  recordEventView(seen, 700);
  recordEventView(opened, 300);
  recordEventView(opened, 0, true);
  // Two flushes at the same time must not send the collected views twice.
  await Promise.all([flushEventViews(), flushEventViews()]);
  const views = await world.backend.sql('select event_id, dwell_ms, opened, view_count from event_views');
  expect(views).toHaveLength(2);
  expect(views).toEqual(
    expect.arrayContaining([
      { event_id: seen, dwell_ms: '1200', opened: false, view_count: 1 },
      { event_id: opened, dwell_ms: '0', opened: true, view_count: 1 },
    ]),
  );
});

// Follows one taste through the whole chain: RSVPs shape the profile, the profile yields a route,
// and the route affects the boost, the agenda and the feed. Each part needs the rows of the part
// before it.
test('updates the taste after an RSVP and routes matching events', async () => {
  const { RSVPManager } = await import('../events/rsvpManager');
  const engine = await import('./personalizationEngine');
  const { FeedManager } = await import('../events/feeds/feedManager');
  const jazz = { category: 'jazz', price_min: 100, city: 'Durban' };
  for (const title of [
    'One',
    'Two',
    'Three',
    'Four',
    'Five',
    'Six',
    'Seven',
    'Eight',
    'Nine',
    'Ten',
    'Eleven',
  ])
    await world.backend.sql(`insert into event_rsvps (event_id, user_id, status) values ($1, $2, 'going')`, [
      await post(title, jazz),
      me.id,
    ]);
  // Eleven RSVPs were inserted with SQL. The twelfth goes through the manager, which is what leads
  // to a new profile.
  expect(await RSVPManager.upsert(await post('Twelve', jazz), me.id, 'going')).toBe(true);
  // The profile may be written after the RSVP call has returned, so the test polls until the row
  // exists.
  const [taste] = await waitUntil(
    () => world.backend.sql('select * from user_deep_profile where user_id = $1', [me.id]),
    (rows) => rows.length,
  );
  // The ceiling lies 20 percent above the price of 100, and twelve RSVPs give a confidence of
  // 0.12.
  expect(taste).toMatchObject({ price_ceiling: '120', profile_confidence: '0.12' });
  expect(taste.category_vector.jazz).toBeGreaterThan(0.8);

  const fresh = await post('Fresh jazz', { ...jazz, description: 'late' });
  await world.app.signIn(host);
  // The event is routed, but fewer than three recipients aren't counted.
  expect(await engine.routeRecurringEvent(fresh, {})).toBeUndefined();
  // An upper age of 0 doesn't count as a criterion, so this audience is empty and nobody is
  // reached.
  expect(await engine.routeTargetedEvent(fresh, { age_max: 0 })).toBe(0);
  await world.app.signIn(me);
  expect(await engine.routeRecurringEvent(fresh, {})).toBeUndefined();
  const [route] = await world.backend.sql('select * from event_traffic_routes where event_id = $1', [fresh]);
  const { routeScore } = await import('./routeScore');
  const { data: event } = await host.client.from('events').select('*').eq('id', fresh).single();
  const { data: tasteProfile } = await me.client.from('user_deep_profile').select('*').single();
  const here = routeScore(event, tasteProfile);
  // The stored parts must agree with what `routeScore` computes here from the same event and
  // profile. Columns may arrive as strings, hence the conversion, and the comparison allows for
  // rounding in the fifth decimal place.
  for (const [part, score] of Object.entries(here))
    if (typeof score === 'number')
      expect([part, Number(route[part])]).toEqual([part, expect.closeTo(score, 5)]);
  expect(route.route_reason).toBe(here.route_reason);

  const plain = { id: gone, _heatScore: 10 };
  // The routed event overtakes the other one although its heat is lower. From 8 to more than 10 it
  // needs a factor above 1.25, which a route score over 0.3125 gives by itself. The boost affects
  // the order, while `_heatScore` stays 8.
  expect(await engine.applyPersonalisedBoost([plain, { id: fresh, _heatScore: 8 }], me.id)).toEqual([
    { id: fresh, _heatScore: 8 },
    plain,
  ]);
  expect(await engine.applyPersonalisedBoost([plain], me.id)).toEqual([plain]);
  expect((await FeedManager.fetchPage({ userId: me.id })).events.length).toBeGreaterThan(5);

  const week = await engine.generatePersonalCalendar(me.id);
  // There is no RSVP for this event, so its entry keeps the route as its source. The other twelve
  // have an RSVP and appear under that source.
  expect(week.find(({ id }) => id === fresh)).toMatchObject({
    _source: 'routed',
    profiles: { username: 'dj_sipho' },
  });
  expect(week.filter(({ _source }) => _source === 'my_rsvp')).toHaveLength(12);

  // Forty newer events and a creation date 60 days back would push the routed event down in a list
  // sorted by age. The page must contain it all the same.
  await world.backend.sql(
    `insert into events (author_id, title, event_date)
     select $1, 'Newer ' || n, app.today() + 3 from generate_series(1, 40) n`,
    [host.id],
  );
  await world.backend.sql(`update events set created_at = now() - interval '60 days' where id = $1`, [fresh]);
  const page = await FeedManager.fetchPage({ userId: me.id, mode: 'all' });
  expect(page.events.map(({ id }) => id)).toContain(fresh);
});

test('keeps the stored taste profile when a read fails', async () => {
  const { computeUserDeepProfile } = await import('./personalizationEngine');
  // Renaming the table makes the read of vibes fail. The result must then be null instead of a
  // profile computed from incomplete activity.
  await world.backend.sql('alter table event_vibes rename to away');
  expect(await computeUserDeepProfile(me.id)).toBeNull();
  await world.backend.sql('alter table away rename to event_vibes');
  expect(await computeUserDeepProfile(host.id)).toBeNull();
  // Once the table is back, the ceiling is 120 again. It comes from the RSVPs of the previous
  // test, so this test can't run alone.
  expect((await computeUserDeepProfile(me.id))?.price_ceiling).toBe(120);
});

test('follows and unfollows a tour', async () => {
  const { followSeries, getSeriesFollowers, isFollowingSeries, unfollowSeries } = await import(
    './personalizationEngine'
  );
  const [{ id }] = await world.backend.sql(
    `insert into event_series (creator_id, name) values ($1, 'Tour') returning id`,
    [host.id],
  );
  // Following again succeeds and updates the existing entry: the list below has one follower, with
  // the 48 hours of the second call.
  expect([await followSeries(id, me.id), await followSeries(id, me.id, 48)]).toEqual([true, true]);
  expect(await followSeries(gone, me.id)).toBe(false);
  expect(await isFollowingSeries(id, me.id)).toBe(true);
  expect(await getSeriesFollowers(id)).toEqual([
    { user_id: me.id, notify_before_hours: 48, profiles: { username: 'thandi', avatar_url: null } },
  ]);
  await unfollowSeries(id, me.id);
  expect(await isFollowingSeries(id, me.id)).toBe(false);
});

test('stores one reminder per event and none in the past', async () => {
  const { ReminderManager } = await import('../events/reminderManager');
  const day = addDays(localDay(), 2);
  const id = await post('Remember me', { event_time: '21:00' });
  const stored = () =>
    world.backend.sql('select remind_at, sent from event_reminders where event_id = $1', [id]);
  const at = (time: string) => instantAt(day, time)!;
  // An empty time counts as 20:00, not as the 21:00 stored with the event. One hour before is
  // 19:00, which has passed at 19:30, so nothing is stored.
  expect(await ReminderManager.set(me.id, id, day, '', 60, at('19:30'))).toBe(false);
  expect(await ReminderManager.set(me.id, id, 'someday', '20:00')).toBe(false);
  expect(await stored()).toEqual([]);
  expect(await ReminderManager.set(me.id, id, day, '', 60, at('18:00'))).toBe(true);
  expect(await stored()).toEqual([{ remind_at: at('19:00'), sent: false }]);
  // A reminder that was sent is no longer listed. Setting it again makes it pending again.
  await world.backend.sql('update event_reminders set sent = true');
  expect(await ReminderManager.getUserReminders(me.id)).toEqual([]);
  expect(await ReminderManager.set(me.id, id, day, '', 60, at('18:00'))).toBe(true);
  expect(await ReminderManager.getUserReminders(me.id)).toMatchObject([{ event: { title: 'Remember me' } }]);
  expect(await ReminderManager.hasReminder(me.id, id)).toBe(true);
  expect(await ReminderManager.cancel(me.id, id)).toBe(true);
  expect(await ReminderManager.hasReminder(me.id, id)).toBe(false);
});

test('counts people with the same surname and invites them once', async () => {
  const { InviteManager, countPeopleSharingNames } = await import('../events/inviteManager');
  await world.backend.sql(`update profiles set surname = 'Dube' where id = $1`, [me.id]);
  // Upper and lower case don't matter, but the whole surname does: "dube" and "DUBE" belong to the
  // family, "Dubekazi" doesn't. The user isn't part of the total, which leaves three people.
  await world.backend.sql(`update profiles set surname = 'dube', clan_name = 'x' where id = $1`, [fan.id]);
  await world.backend.sql(`update profiles set surname = 'Dubekazi' where id = $1`, [host.id]);
  // Fewer than three people aren't counted.
  const others = await Promise.all(['uncle', 'auntie'].map((name) => world.backend.person(name)));
  const kinIds = [fan.id, ...others.map(({ id }) => id)];
  await world.backend.sql(`update profiles set surname = 'DUBE' where id = any ($1)`, [kinIds.slice(1)]);
  const kin = await InviteManager.findKin();
  expect(kin).toEqual({
    terms: { firstName: '', surname: 'Dube', clan: '' },
    shared: [{ names: ['surname'], total: 3 }],
  });
  expect([
    countPeopleSharingNames(kin!, ['surname', 'clan']),
    countPeopleSharingNames(kin!, ['clan']),
  ]).toEqual([3, 0]);

  const reunion = await post('Reunion', { author_id: me.id });
  // The second call also reports 3, yet each relative has one notification. The comparison of the
  // sorted lists would fail on a duplicate.
  for (const _ of [1, 2]) expect(await InviteManager.inviteKin(reunion, ['surname'])).toBe(3);
  const invited = `select recipient_id from notifications where type = 'event_invite' and event_id = $1`;
  const rung = (await world.backend.sql(invited, [reunion])).map(({ recipient_id }) => recipient_id);
  expect(rung.sort()).toEqual(kinIds.sort());
  // Clears these notifications, because the last check expects a single invitation in the whole
  // table.
  await world.backend.sql('delete from notifications where event_id = $1', [reunion]);

  const id = await post('Family day', { author_id: me.id });
  // The list holds the same person twice, an empty ID and the sender, so one invitation remains.
  expect(
    await InviteManager.inviteToEvent(id, 'Family day', [fan.id, '', me.id, fan.id], me.id, 'thandi'),
  ).toBe(1);
  expect(await InviteManager.inviteToEvent(id, 'Family day', [me.id], me.id)).toBe(0);
  await world.backend.sql(`update events set status = 'cancelled' where id = $1`, [reunion]);
  expect(await InviteManager.inviteToEvent(reunion, 'Reunion', [fan.id], me.id)).toBe(0);
  const invitations = await world.backend.sql(
    `select title, body from notifications where type = 'event_invite'`,
  );
  expect(invitations).toEqual([{ title: "You're invited 🎉", body: 'thandi invited you to "Family day"' }]);
});

test('sorts the steps of a route and stores mutes', async () => {
  const { RouteManager } = await import('./routeManager');
  const { MuteManager } = await import('../people/muteManager');
  const route = await RouteManager.createRoute(me.id, 'Saturday', 'All night');
  expect(route).toMatchObject({ title: 'Saturday', color: '#00f2ff' });
  const [first, second] = [await post('First'), await post('Second')];
  // The steps are added in reverse, so the expected order can come from their position but not
  // from the time of insertion.
  expect(await RouteManager.addStep(route!.id, second, 2, '23:00')).toBe(true);
  expect(await RouteManager.addStep(route!.id, first, 1)).toBe(true);
  expect(await RouteManager.addStep(route!.id, gone, 3)).toBe(false);
  expect((await RouteManager.getJourney(route!.id)).map(({ event }) => event?.title)).toEqual([
    'First',
    'Second',
  ]);
  expect(await RouteManager.getUserRoutes(me.id)).toMatchObject([{ title: 'Saturday' }]);

  expect(await MuteManager.mute(me.id, fan.id)).toBe(true);
  expect(await MuteManager.getMutedIds(me.id)).toEqual([fan.id]);
  expect(await MuteManager.unmute(me.id, fan.id)).toBe(true);
  expect(await MuteManager.getMutedIds(me.id)).toEqual([]);
});

test('updates score, level, coins and equity on the server', async () => {
  const { ScoreEngine } = await import('./scoreEngine');
  const { LevelManager } = await import('../progress/levelManager');
  const { GamificationEngine } = await import('../progress/gamificationEngine');
  const { VibeEquityLedger } = await import('../economy/vibeEquityLedger');
  const { VibeEconomyEngine } = await import('../economy/vibeEconomyEngine');
  const { BehavioralEngine } = await import('./behavioralEngine');
  const { RetentionManager } = await import('../progress/retentionManager');
  const star = await world.backend.person('star');
  await world.app.signIn(star);
  expect(await ScoreEngine.computeVibeScore(star.id)).toBe(0);
  await post('Only one', { author_id: star.id });
  await fan.client.from('follows').insert({ follower_id: fan.id, following_id: star.id });
  expect(await ScoreEngine.computeVibeScore(star.id)).toBe(319);

  // The integrity score set here is what the status below returns as `sis`.
  await world.backend.sql('update profiles set social_integrity_score = 80 where id = $1', [star.id]);
  expect(await VibeEquityLedger.mintEquity(star.id, 'EVENT_HOSTING')).toEqual({
    minted: 20,
    total: 339,
    phase: 1,
  });
  // Repeating the same action right away adds nothing, and the total stays at 319 + 20 = 339.
  expect(await VibeEquityLedger.mintEquity(star.id, 'EVENT_HOSTING')).toMatchObject({
    minted: 0,
    total: 339,
  });
  // Half a point more than the balance is refused as a whole. The balance is unchanged afterwards,
  // since burning exactly 339 leaves 0.
  await expect(VibeEquityLedger.burnEquity(star.id, 339.5)).rejects.toThrow('Insufficient Voru Score.');
  expect(await VibeEquityLedger.burnEquity(star.id, 339)).toBe(0);
  expect(await LevelManager.addXP(star.id, 'EVENT_POST')).toEqual({ xp: 100, level: 2, leveledUp: true });
  expect(await GamificationEngine.awardCoins(star.id, 'share')).toBe(0);

  // The two parts add up to the amount: 96.25 + 3.75 = 100. A negative amount counts as exempt.
  expect(await VibeEconomyEngine.calculateProtocolContribution(100, host.id)).toEqual({
    netValue: 96.25,
    taxedAmount: 3.75,
    isExempt: false,
  });
  expect(await VibeEconomyEngine.calculateProtocolContribution(-1, host.id)).toMatchObject({
    isExempt: true,
  });
  await world.backend.sql('update profiles set vibe_score = 1000 where id = $1', [star.id]);
  expect(await VibeEconomyEngine.getSovereignStatus(star.id)).toEqual({
    isRoyal: true,
    tier: 'Sovereign',
    equity: 1000,
    sis: 80,
  });
  const report = await BehavioralEngine.analyze(star.id, { vibe_score: 1000 });
  expect(report).toMatchObject({
    trend: { direction: 'up', delta: 1 },
    next_milestone: '1001 pts to Yolv Master',
  });
  // The three shared accounts and the one created here make four. Earlier tests may have added
  // more, so this is a lower limit.
  expect((await RetentionManager.getGlobalStats()).users).toBeGreaterThanOrEqual(4);
});
