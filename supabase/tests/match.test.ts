/*
 * Checks what the database does by itself when a match is written: it works out results, standings
 * and match cards, sends or withdraws notifications, advances knockout winners and closes
 * predictions. The tests share one backend and four people, but each creates its own event with
 * createMatchDay, so queries filter by event to stay independent. Most changes go through the
 * client of a user, so that access rules apply, and the effects are then read back with direct
 * SQL. Tests of simultaneous work rely on timed pauses or on holding back the background jobs, so
 * the order of their steps matters.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { addDays, localDay } from '../../src/core/time/time';
import { SPORT_CATEGORIES } from '../../src/data/sport/sportCategory';
import { SPORT_REGISTRY } from '../../src/data/sport/sportRegistry';

let backend: TestBackend;
let coach: Person;
let cohost: Person;
let fan: Person;
/**
 * Has no role in an event and doesn't follow one unless a test adds that, so this person stands
 * for users without write access.
 */
let stranger: Person;

// Starting the backend gets up to 60 seconds. The people are created once here and reused, which
// is why their notifications must be read per event.
beforeAll(async () => {
  backend = await startBackend();
  [coach, cohost, fan, stranger] = await backend.people('coach', 'cohost', 'fan', 'stranger');
}, 60_000);
// If the start fails, backend is still undefined, and the optional call keeps the teardown from
// adding a second error.
afterAll(() => backend?.stop());

/** Creates an event with its teams, followed by the fan. */
async function createMatchDay(sport_type: string, names = ['Lions', 'Bulls'], format = 'league') {
  // The names are joined by commas in the title, for example "soccer Lions,Bulls". The insert
  // returns the new id, which the rows below refer to.
  const event = await backend.insert('events', {
    author_id: coach.id,
    title: `${sport_type} ${names}`,
    category: 'sport',
  });
  await backend.insert('event_roles', { event_id: event, user_id: cohost.id, role: 'co_host' });
  // The fan follows before a match exists, so the notification about a new fixture is the first
  // one in the fan's list.
  await backend.insert('sport_event_followers', { event_id: event, user_id: fan.id });
  // Without a column list, the values fill the columns in the order in which the table declares
  // them, so the order here must match that table.
  await backend.sql('insert into event_sport_config values ($1, $2, $3)', [event, sport_type, format]);
  const teams: string[] = [];
  // Teams are inserted one by one, so the returned ids have the same order as the names and
  // callers can destructure them. Positions given here start at 0, while the ones that the
  // database assigns start at 1.
  for (const [position, name] of names.entries())
    teams.push(await backend.insert('sport_teams', { event_id: event, name, position }));
  return { event, teams };
}

/**
 * Uses only the first two ids, so a list of three teams gives a match between the first and the
 * second. The status is left to the database, which makes the match "scheduled".
 */
async function fixture(event: string, [home_team_id, away_team_id]: string[]) {
  const { data, error } = await coach.client
    .from('sport_matches')
    .insert({ event_id: event, home_team_id, away_team_id })
    .select()
    .single();
  if (error) throw error;
  return data.id as string;
}
/**
 * Returns the updated row as the database left it, including the columns that it derived. A
 * rejected update, or one that matches no row, gives undefined instead of throwing, so a test must
 * check the returned row or a later effect.
 */
const save = async (match: string, fields: object, who = coach) =>
  (await who.client.from('sport_matches').update(fields).eq('id', match).select()).data?.[0];
const cardOf = async (event: string) =>
  (await backend.sql('select match_card from events where id = $1', [event]))[0].match_card;
/**
 * Oldest first, so at(-1) is the newest title and slice(1) skips the fixture notification.
 */
const notificationTitlesOf = async (event: string, who = fan) =>
  (
    await backend.sql(
      'select title from notifications where recipient_id = $1 and event_id = $2 order by created_at',
      [who.id, event],
    )
  ).map(({ title }) => title);

// Takes one match through a wrong final whistle, a correction, a second correction and its
// deletion. The steps build on each other, because the notification list at the end depends on all
// the saves before it.
test('a score updates result, standings and match card, and can be corrected', async () => {
  const { event, teams } = await createMatchDay('soccer');
  const [lions] = teams;
  // Before a match exists, the card already shows the first two teams, but no status or score.
  expect(await cardOf(event)).toEqual({
    home: expect.objectContaining({ name: 'Lions' }),
    away: expect.objectContaining({ name: 'Bulls' }),
  });
  const match = await fixture(event, teams);
  expect(await cardOf(event)).toMatchObject({ status: 'scheduled' });

  // Going live turns the empty scores into 0 – 0, while the result stays empty until the match is
  // completed.
  expect(await save(match, { status: 'live' })).toMatchObject({ home_score: 0, away_score: 0, result: null });
  // Each device sends only the score that it changed.
  await Promise.all([save(match, { home_score: 1 }), save(match, { away_score: 1 }, cohost)]);
  // Sends no away score, so the stored 1 from the co-host counts and 2 – 1 makes the home team the
  // winner.
  expect(await save(match, { home_score: 2, status: 'completed' })).toMatchObject({
    away_score: 1,
    result: 'home_win',
    winner_team_id: lions,
  });
  const readStats = async () =>
    (await backend.sql('select won, drawn, points from sport_teams where id = $1', [lions]))[0];
  expect(await readStats()).toEqual({ won: 1, drawn: 0, points: 3 });
  expect(await cardOf(event)).toMatchObject({ status: 'completed', home_score: 2, away_score: 1 });

  await save(match, { status: 'live' });
  // This title is temporary: once the match is completed again, the list below holds a single
  // result and no "Not over yet".
  expect((await notificationTitlesOf(event)).at(-1)).toBe('⏱️ Not over yet');
  await backend.insert('sport_event_followers', { event_id: event, user_id: stranger.id });
  // Lowering 2 – 1 to 1 – 1 must clear the winner and take the win back from the standings: 3
  // points become 1, not 4.
  const corrected = await save(match, { home_score: 1, status: 'completed' });
  expect(corrected).toMatchObject({ result: 'draw', winner_team_id: null });
  expect(await readStats()).toEqual({ won: 0, drawn: 1, points: 1 });
  expect(await cardOf(event)).toMatchObject({ status: 'completed', home_score: 1, away_score: 1 });
  // The goal log follows the corrected score: 1 – 1 leaves two entries, although three goals had
  // been saved.
  const goals = await backend.sql(
    'select score_home, score_away from sport_match_events where match_id = $1',
    [match],
  );
  expect(goals).toHaveLength(2);
  expect(await notificationTitlesOf(event)).toEqual([
    '📅 Fixture: Lions vs Bulls',
    '⚽ GOAL!',
    '⚽ GOAL!', // no notification for the third goal, which was saved together with the final whistle
    '🏁 Full Time: Draw', // sent once after the wrong final whistle, then corrected
  ]);
  // Users who follow the match later are notified of the result only.
  expect(await notificationTitlesOf(event, stranger)).toEqual(['🏁 Full Time: Draw']);
  // Correcting the score after the final whistle sends no goal notification.
  await save(match, { home_score: 2 });
  // Skips the fixture and the first goal. The result changed from a draw to a win in the same
  // place, so the list is no longer than before.
  expect((await notificationTitlesOf(event)).slice(2)).toEqual(['⚽ GOAL!', '🏁 Full Time: Lions win']);

  // Deleting the match withdraws all its notifications, including those for the fixture and the
  // result.
  await coach.client.from('sport_matches').delete().eq('id', match);
  expect(await notificationTitlesOf(event)).toEqual([]);
});

test('removes the notification of a goal counted for the wrong side or match', async () => {
  const { event, teams } = await createMatchDay('soccer');
  const match = await fixture(event, teams);
  const goals = async () => {
    // Has no "order by", so expectations with several texts sort them first.
    const notifications = `select body from notifications where recipient_id = $1 and event_id = $2 and type = 'sport_goal'`;
    return (await backend.sql(notifications, [fan.id, event])).map(({ body }) => body);
  };
  await save(match, { status: 'live', away_score: 1 });
  expect(await goals()).toEqual(['Lions 0 – 1 Bulls']);
  // Moves the goal to the other side in one save. The text with 0 – 1 has to disappear and a new
  // one with 1 – 0 has to arrive.
  await save(match, { home_score: 1, away_score: 0 });
  expect(await goals()).toEqual(['Lions 1 – 0 Bulls']);
  // At 1 – 1, no notification still says that the Lions lead.
  await save(match, { home_score: 2 });
  await save(match, { away_score: 1 });
  expect((await goals()).sort()).toEqual(['Lions 1 – 0 Bulls', 'Lions 2 – 0 Bulls', 'Lions 2 – 1 Bulls']);
  // Takes back the second home goal, which came before the away goal. The text with 2 – 0 goes, 1
  // – 0 stays, and the away goal now reads 1 – 1 instead of 2 – 1.
  await save(match, { home_score: 1 });
  expect((await goals()).sort()).toEqual(['Lions 1 – 0 Bulls', 'Lions 1 – 1 Bulls']);
  await save(match, { status: 'scheduled', home_score: null, away_score: null });
  expect(await goals()).toEqual([]);
  // After the reset, the first goal sends a notification again.
  await save(match, { status: 'live', home_score: 1 });
  expect(await goals()).toEqual(['Lions 1 – 0 Bulls']);
});

// With this many followers, sending is left to background jobs, which the tests hold back or run
// themselves. The 2000 extra followers have random user ids that belong to nobody. The replica
// role skips foreign key checks and ordinary triggers until the commit, and without it those rows
// would be refused.
describe('goal notifications for thousands of followers:', () => {
  let event: string;
  let match: string;
  beforeEach(async () => {
    const day = await createMatchDay('soccer');
    event = day.event;
    // The coach follows too, which lets a test check that the person who enters a goal isn't
    // notified of it.
    await backend.insert('sport_event_followers', { event_id: event, user_id: coach.id });
    match = await fixture(event, day.teams);
    // Removes the fixture notification, so that the lists below contain goals and results only.
    await backend.sql('delete from notifications where event_id = $1', [event]);
    // Followers without accounts, so that no notifications are sent to them.
    await backend.sql(`
      begin; set local session_replication_role = replica;
      insert into sport_event_followers (event_id, user_id, notify_goals, notify_results)
      select '${event}', gen_random_uuid(), false, false from generate_series(1, 2000);
      commit`);
  });
  // Calls the database until it reports that no work is left. The loop needs no body, because each
  // call does its work as part of the condition.
  const catchUp = async () => {
    while ((await backend.sql('select catch_up() as more'))[0].more);
  };
  const notifications = async (who = fan) =>
    (
      await backend.sql(
        'select title, body from notifications where recipient_id = $1 and event_id = $2 order by created_at',
        [who.id, event],
      )
    ).map(({ title, body }) => `${title} ${body}`);

  test("don't delay the scorer and are sent once per goal", async () => {
    // No job runs inside this callback, so the empty list at its end shows that the saves
    // themselves send nothing.
    await backend.whileJobsWait(async () => {
      await save(match, { status: 'live', home_score: 1 });
      await save(match, { away_score: 1 });
      // The away goal is taken back before a job has run, so it must not be announced afterwards.
      await save(match, { away_score: 0 });
      await save(match, { home_score: 2 });
      expect(await notifications()).toEqual([]);
    });
    await catchUp();
    const goals = ['⚽ GOAL! Lions 1 – 0 Bulls', '⚽ GOAL! Lions 2 – 0 Bulls'];
    expect(await notifications()).toEqual(goals);
    expect(await notifications(coach)).toEqual([]); // the scorer

    await save(match, { status: 'completed' });
    await catchUp();
    // A change after the final whistle adds no third goal notification. It only rewrites the text
    // of the result to 3 – 0.
    await save(match, { home_score: 3 });
    await catchUp();
    expect(await notifications()).toEqual([...goals, '🏁 Full Time: Lions win Lions 3 – 0 Bulls']);
    await save(match, { status: 'live' });
    await catchUp();
    expect((await notifications()).at(-1)).toMatch('Not over yet');
  });

  // The trigger makes each insert of notifications last one second. The job starts at 0 s and the
  // correction arrives at about 0.5 s, while the rows are written but not yet visible to others.
  // The correction can't simply delete them, so they have to be withdrawn in another way.
  test('are withdrawn if the goal is corrected while they are being sent', async () => {
    await backend.sql(`
      create function takes_long() returns trigger language plpgsql as 'begin perform pg_sleep(1); return null; end';
      create trigger takes_long after insert on notifications for each statement execute function takes_long()`);
    await save(match, { status: 'live', home_score: 1 });
    // Not awaited here, because the correction has to overlap with the running job.
    const notificationJob = catchUp();
    await backend.sql('select pg_sleep(0.5)');
    await save(match, { home_score: 0 });
    await notificationJob;
    // The cascade also drops the trigger. If it stayed, inserts of notifications in later tests
    // would be slowed by a second as well.
    await backend.sql('drop function takes_long cascade');
    // Runs any work that the correction left behind, so that the check sees the final state.
    await catchUp();
    expect(await notifications()).toEqual([]);
  });
});

// None of the inserts gives a position. Simultaneous transactions that each took the next free
// number from what they see could pick the same one, so the test expects 1, 2 and 3 with three
// different colours. It doesn't check which team got which, since that order isn't fixed.
test('assigns a position and a colour to teams added simultaneously', async () => {
  const { event } = await createMatchDay('soccer', []);
  const add = (who: Person, name: string) =>
    who.client.from('sport_teams').insert({ event_id: event, name }).throwOnError();
  await Promise.all([add(coach, 'Lions'), add(cohost, 'Bulls'), add(coach, 'Sharks')]);
  expect(
    await backend.sql('select position, color1 from sport_teams where event_id = $1 order by 1', [event]),
  ).toEqual([
    { position: 1, color1: '#f59e0b' },
    { position: 2, color1: '#3b82f6' },
    { position: 3, color1: '#ef4444' },
  ]);
});

// The size of the step in one save decides what is announced. In rugby, 5 or 7 points at once
// count as a try and 3 do not, and netball scores aren't announced at all.
test.each([
  ['rugby', { home_score: 5 }, ['🏉 TRY!']],
  ['rugby', { home_score: 7 }, ['🏉 TRY!']],
  ['rugby', { home_score: 3 }, []],
  ['netball', { home_score: 7 }, []],
])('%s: %j notifies %j', async (sport, score, expectedTitles) => {
  const { event, teams } = await createMatchDay(sport);
  const match = await fixture(event, teams);
  await save(match, { status: 'live' });
  await save(match, score);
  // Leaves out the fixture notification, which comes first.
  expect((await notificationTitlesOf(event)).slice(1)).toEqual(expectedTitles);
});

test('a concert has no match card', async () => {
  const { event, teams } = await createMatchDay('soccer');
  await save(await fixture(event, teams), { status: 'live', home_score: 99 });
  expect(await cardOf(event)).toMatchObject({ home_score: 99 });
  // Changing the category alone must clear the card, even though the match and its score still
  // exist.
  await coach.client.from('events').update({ category: 'music' }).eq('id', event);
  expect(await cardOf(event)).toBeNull();
  // Compares the app's list of sports with the database's own check. A category that the database
  // doesn't know would show up in the result beside the two names added here.
  const nonSports = await backend.sql(
    'select name from unnest($1::text[]) name where not app.is_sport(name)',
    [[...SPORT_CATEGORIES, 'music', '']],
  );
  expect(nonSports.map(({ name }) => name)).toEqual(['music', '']);
});

// With three scheduled matches, the card shows no status, as it doesn't pick one of them.
test('sends one notification for several fixtures within an hour', async () => {
  const { event, teams } = await createMatchDay('soccer');
  for (let i = 0; i < 3; i++) await fixture(event, teams);
  expect(await notificationTitlesOf(event)).toHaveLength(1);
  expect(await cardOf(event)).not.toHaveProperty('status');
});

test('a match entered the next morning sends only its result', async () => {
  const { event, teams } = await createMatchDay('soccer');
  // The event is moved into the past before the match is created, so neither the fixture nor the
  // three goals are news any more.
  await backend.sql('update events set event_date = app.today() - 2 where id = $1', [event]);
  await save(await fixture(event, teams), { home_score: 3, status: 'completed' });
  expect(await notificationTitlesOf(event)).toEqual(['🏁 Full Time: Lions win']);
});

test('a match replayed after rain sends a new result', async () => {
  const replayed = { status: 'scheduled', home_score: null, away_score: null };
  // Each case holds the change that undoes the first result, followed by the statuses saved in the
  // replay. The second case goes straight to "completed", without a live phase.
  for (const [until, ...whistles] of [
    [replayed, 'live', 'completed'],
    [replayed, 'completed'],
    [{ status: 'postponed' }, 'live', 'completed'],
  ] as const) {
    const { event, teams } = await createMatchDay('soccer');
    const match = await fixture(event, teams);
    await save(match, { status: 'completed' });
    await save(match, until);
    // Moves the first match and its notifications back by a week, so that the replay isn't taken
    // for a correction on the same day. Where ended_at is already null, the subtraction leaves it
    // null.
    await backend.sql(`update sport_matches set ended_at = ended_at - interval '7 days' where id = $1`, [
      match,
    ]);
    await backend.sql(
      `update notifications set created_at = created_at - interval '7 days' where event_id = $1`,
      [event],
    );
    for (const status of whistles) await save(match, { status, home_score: 1 });
    expect((await notificationTitlesOf(event)).at(-1)).toBe('🏁 Full Time: Lions win');
    // A correction on the same day updates the result without a second notification.
    await save(match, { home_score: 0 });
    // Looks at the whole list, so it also shows that the result of the first match is gone.
    // Changing 1 – 0 to 0 – 0 turned the one that is left into a draw.
    const results = (await notificationTitlesOf(event)).filter((title) => title.startsWith('🏁'));
    expect(results).toEqual(['🏁 Full Time: Draw']);
  }
});

test('a match postponed to next week pauses and keeps its score', async () => {
  const { event, teams } = await createMatchDay('soccer');
  // Changes the date through update_event, as the coach. Null removes the date, and a number
  // counts days from today.
  const moveTo = async (days: number | null) => {
    const event_date = days === null ? null : addDays(localDay(), days);
    const { error } = await coach.client.rpc('update_event', {
      p_event_id: event,
      p_payload: { event_date },
    });
    if (error) throw error;
  };
  // The event lasts from 00:00 to 23:59, so it is in progress at whatever hour the test runs.
  await backend.sql(
    `update events set event_date = $2, event_time = '00:00', end_time = '23:59' where id = $1`,
    [event, localDay()],
  );
  const match = await fixture(event, teams);
  await save(match, { status: 'live', home_score: 2 });
  // Collects what must change together: the match itself, the matches counted in the table and the
  // score on the card. "shown" is undefined when the card has no score.
  const readState = async () => {
    const [row] = await backend.sql(
      `select m.status, m.home_score, (select max(l.p) from sport_league_table l where l.event_id = m.event_id) as played
       from sport_matches m where m.id = $1`,
      [match],
    );
    return { ...row, shown: (await cardOf(event)).home_score };
  };
  await moveTo(7);
  // The score stays on the match, but it no longer counts in the table and is hidden from the
  // card.
  expect(await readState()).toEqual({ status: 'postponed', home_score: 2, played: 0, shown: undefined });
  // Moving the event back to today restores the match.
  await moveTo(0);
  expect(await readState()).toEqual({ status: 'live', home_score: 2, played: 1, shown: 2 });
  // The event is postponed without a new date.
  await moveTo(null);
  expect(await readState()).toMatchObject({ status: 'postponed', shown: undefined });
  // A new date next week doesn't resume the match, in contrast to moving the event back to today.
  await moveTo(7);
  expect(await readState()).toMatchObject({ status: 'postponed', shown: undefined });
  // Correcting the score of a postponed match sends no goal notification.
  const goals = async () =>
    (await notificationTitlesOf(event)).filter((title) => title === '⚽ GOAL!').length;
  // The two goals at the start were saved together and sent one notification, so the count begins
  // at 1.
  expect(await goals()).toBe(1);
  await save(match, { home_score: 3 });
  expect(await goals()).toBe(1);
  await save(match, { status: 'live', home_score: 4 });
  expect(await goals()).toBe(2);
});

// The first case cancels an event that takes place today and publishes it again. The second
// changes the start time of an event that is dated tomorrow, and has no way back to check.
test('a running match that is cancelled or postponed has no winner', async () => {
  for (const [days, change, back] of [
    [0, { status: 'cancelled' }, { status: 'published' }],
    [1, { event_time: '23:00' }, null], // on any date, because the match was started early
  ] as const) {
    const { event, teams } = await createMatchDay('soccer');
    await backend.sql(
      `update events set event_date = $2, event_time = '00:00', end_time = '23:59' where id = $1`,
      [event, addDays(localDay(), days)],
    );
    const match = await fixture(event, teams);
    await save(match, { status: 'live', home_score: 2 });
    // The operator ->> returns text, so a shown score is the string '2', and a missing one is null
    // rather than undefined.
    const readState = async () =>
      (
        await backend.sql(
          `select m.status, m.home_score, t.points, e.match_card ->> 'home_score' as shown
           from sport_matches m join sport_teams t on t.id = m.home_team_id join events e on e.id = m.event_id where m.id = $1`,
          [match],
        )
      )[0];
    await coach.client.from('events').update(change).eq('id', event).throwOnError();
    // A live match already counts in the standings, so the 3 points for leading 2 – 0 must be
    // taken away again.
    expect(await readState()).toEqual({ status: 'postponed', home_score: 2, points: 0, shown: null });
    if (!back) continue;
    await coach.client.from('events').update(back).eq('id', event).throwOnError();
    expect(await readState()).toEqual({ status: 'live', home_score: 2, points: 3, shown: '2' });
    // Cancelling the event after its end doesn't undo the match.
    await backend.sql('update events set event_date = event_date - 2 where id = $1', [event]);
    await coach.client.from('events').update(change).eq('id', event).throwOnError();
    expect(await readState()).toMatchObject({ status: 'live', points: 3 });
  }
});

// Deleting a match withdraws its notification, so each count covers the current pairing only. The
// fourth pairing gets 0 because three have already been sent, and the withdrawn ones still count
// towards that limit.
test('corrects a wrong pairing, with at most three notifications', async () => {
  const { event, teams } = await createMatchDay('soccer', ['Lions', 'Bulls', 'Sharks']);
  const [lions, bulls, sharks] = teams;
  const notificationCounts: number[] = [];
  for (const pair of [
    [lions, bulls],
    [lions, sharks],
    [bulls, sharks],
    [sharks, lions],
  ]) {
    const match = await fixture(event, pair);
    notificationCounts.push((await notificationTitlesOf(event)).length);
    await coach.client.from('sport_matches').delete().eq('id', match);
  }
  expect(notificationCounts).toEqual([1, 1, 1, 0]);
});

// Compares the database's number of winning sets with the registry: best of 3 needs 2, and best of
// 5 needs 3. Sports that don't score in sets or games must give null, which means that no score
// ends the match.
test("ends a match after the sport's number of winning sets", async () => {
  for (const [sport, { scoring_unit, default_periods = 3 }] of Object.entries(SPORT_REGISTRY)) {
    const [{ wins }] = await backend.sql('select app.periods_to_win($1, null) as wins', [sport]);
    const isCounted = scoring_unit === 'sets' || scoring_unit === 'games';
    // The sport is part of both values only so that a failure names it.
    expect([sport, wins]).toEqual([sport, isCounted ? Math.ceil(default_periods / 2) : null]);
  }
  const { event, teams } = await createMatchDay('tennis');
  const match = await fixture(event, teams);
  expect(await save(match, { status: 'live', home_score: 1, away_score: 1 })).toMatchObject({
    status: 'live',
  });
  // The second set won ends the match, although this save doesn't send a status.
  expect(await save(match, { away_score: 2 })).toMatchObject({ status: 'completed', result: 'away_win' });
  // Reopened by hand, the match must stay open at 2 – 2. After the correction to 0 – 1, the second
  // away set ends it again, so the target is still 2.
  await save(match, { status: 'live' });
  expect(await save(match, { home_score: 2 })).toMatchObject({ status: 'live', result: null });
  // A set added by mistake doesn't change the number of sets to win.
  await save(match, { home_score: 0, away_score: 1 });
  expect(await save(match, { away_score: 2 })).toMatchObject({ status: 'completed', result: 'away_win' });
});

// Most of these counts aren't powers of two, so some places in the first round stay empty and the
// database has to let teams through without a match.
test.each([3, 5, 6, 7, 9])('a knockout of %d teams ends with one winner', async (count) => {
  const names = Array.from({ length: count }, (_, index) => `Team ${index + 1}`);
  const { event, teams } = await createMatchDay('soccer', names, 'knockout');
  // Rounds up to the next power of two: for 5 teams, log2 is about 2.32, so the bracket has 2 ** 3
  // = 8 places.
  const size = 2 ** Math.ceil(Math.log2(count));
  const rows = [];
  // For 8 places this builds 4, 2 and 1 matches. With 5 teams, the third match of round 1 has only
  // a home team and the fourth has none, as the indexes past the end become null. Later rounds
  // start empty and are filled by the winners.
  for (let round = 1; size / 2 ** round >= 1; round++)
    for (let number = 1; number <= size / 2 ** round; number++)
      rows.push({
        event_id: event,
        round_number: round,
        match_number: number,
        home_team_id: round === 1 ? (teams[2 * number - 2] ?? null) : null,
        away_team_id: round === 1 ? (teams[2 * number - 1] ?? null) : null,
      });
  expect((await coach.client.from('sport_matches').insert(rows)).error).toBeNull();
  // Read again after every match, because a result can fill a place in a later round.
  const open = () =>
    backend.sql(
      `select id, home_team_id, away_team_id from sport_matches
       where event_id = $1 and status = 'scheduled' order by round_number, match_number`,
      [event],
    );
  for (let next = await open(); next.length; next = await open()) {
    // Matches with a missing team must have been settled by the database, so the next one to play
    // has both.
    expect([next[0].home_team_id, next[0].away_team_id]).not.toContain(null);
    // The draw promotes nobody. The correction to 0 – 1 in the next save then has to send the away
    // team on, although the match was already completed.
    await save(next[0].id, { status: 'completed', home_score: 0, away_score: 0 }); // a draw has no winner
    await save(next[0].id, { away_score: 1 });
  }
  // The highest round holds only the final. A final without a winner would give null, which isn't
  // among the teams.
  const [final] = await backend.sql(
    'select winner_team_id from sport_matches where event_id = $1 order by round_number desc limit 1',
    [event],
  );
  expect(teams).toContain(final.winner_team_id);
});

// The points are listed for the winner, the two teams that drew and the loser, in this order. In
// basketball the loser gets a point as well.
test.each([
  ['soccer', [3, 1, 1, 0]],
  ['rugby', [4, 2, 2, 0]],
  ['netball', [2, 1, 1, 0]],
  ['basketball', [2, 1, 1, 1]],
])('a win, a draw and a defeat in %s give %j points', async (sport, points) => {
  const { event, teams } = await createMatchDay(sport, ['Winners', 'Losers', 'Equals', 'Others']);
  const [won, lost, equal, other] = teams;
  await save(await fixture(event, [won, lost]), { status: 'completed', home_score: 9, away_score: 1 });
  await save(await fixture(event, [equal, other]), { status: 'completed', home_score: 2, away_score: 2 });
  const rows = await backend.sql('select team_id, pts, bp from sport_league_table where event_id = $1', [
    event,
  ]);
  const pointsOf = (team: string) => rows.find(({ team_id }) => team_id === team)?.pts;
  expect([won, equal, other, lost].map(pointsOf)).toEqual(points);
  expect(rows[0].bp).toBeNull();
});

test('removing a match or team updates standings and match card', async () => {
  const { event, teams } = await createMatchDay('soccer', ['Lions', 'Bulls', 'Lynx']);
  const [lions, bulls, lynx] = teams;
  // The same pairing is entered twice, so that removing one of the two has to take back exactly
  // one win.
  const [real, doubled] = [await fixture(event, teams), await fixture(event, teams)];
  const other = await fixture(event, [lynx, bulls]);
  // Predicts a win for the team that is removed later. The call has to come before the final
  // whistles, because predictions are rejected once the matches have been played.
  const call = { p_event: event, p_side: 'team_2', p_team: lynx };
  expect((await fan.client.rpc('cast_match_prediction', call)).data).toMatchObject({ total: 1 });
  for (const match of [real, doubled, other]) await save(match, { status: 'completed', home_score: 2 });
  // Returns the rows that were really deleted. Without permission the list is empty and there is
  // no error, so the checks below look at its length.
  const remove = async (table: 'sport_matches' | 'sport_teams', id: string, who = coach) =>
    (await who.client.from(table).delete().eq('id', id).select('id')).data;
  const table = () =>
    backend.sql('select team_name, p, pts from sport_league_table where event_id = $1 order by position', [
      event,
    ]);
  expect(await remove('sport_matches', doubled, stranger)).toEqual([]);
  expect(await remove('sport_matches', doubled, cohost)).toHaveLength(1);
  // The Lions keep 3 points from the remaining match, and the Bulls have lost the two that are
  // left.
  expect(await table()).toMatchObject([{ pts: 3 }, { pts: 3 }, { team_name: 'Bulls', p: 2 }]);
  // Takes the team's match and the prediction for it along. The Bulls are back to one match
  // played, and the card shows the only match that is left.
  expect(await remove('sport_teams', lynx)).toHaveLength(1);
  expect((await fan.client.rpc('prediction_tally', { p_event: event })).data).toMatchObject({ total: 0 });
  expect(await table()).toEqual([
    { team_name: 'Lions', p: 1, pts: 3 },
    { team_name: 'Bulls', p: 1, pts: 0 },
  ]);
  expect(await backend.sql('select id from sport_matches where event_id = $1', [event])).toEqual([
    { id: real },
  ]);
  expect(await cardOf(event)).toMatchObject({ home: { id: lions }, away: { id: bulls }, home_score: 2 });
});

/**
 * Runs the steps as the coach in one transaction, so a lock taken by the first step is held during
 * the sleep and until the end. The role and the claims are set for this transaction only. A "do"
 * block takes no parameters, so the ids are written into its text.
 */
const asCoach = (steps: string) =>
  backend.sql(`do $$ begin
    perform set_config('role', 'authenticated', true), set_config('request.jwt.claims', '{"sub": "${coach.id}"}', true);
    ${steps};
  end $$`);

// Two transactions that lock the same rows in opposite order would block each other, and Postgres
// would abort one of them with a deadlock error. Each pair below overlaps on purpose to show that
// this doesn't happen.
test('allows simultaneous changes of teams, players and goals', async () => {
  const { event, teams } = await createMatchDay('soccer');
  const [lions, bulls] = teams;
  const match = await fixture(event, teams);
  // The 200 ms give the first transaction time to take its lock, and its sleep of 500 ms keeps
  // that lock while the second one starts.
  const pause = () => new Promise((resolve) => setTimeout(resolve, 200));
  // Each transaction takes its second lock while the other one is running.
  const substitution = asCoach(`perform from public.sport_teams where id = '${bulls}' for update;
    perform pg_sleep(0.5), public.change_roster('${bulls}', 'sub', '{"id": "sub"}')`);
  await pause();
  // Scoring also changes the standings of both teams, and the row of the Bulls is still locked at
  // this moment.
  expect(await save(match, { status: 'live', home_score: 1 }, cohost)).toMatchObject({ home_score: 1 });
  // Awaited as well, because either of the two transactions could be the one that is aborted.
  await substitution;

  const score = (home_score: number) =>
    asCoach(`perform from public.sport_matches where id = '${match}' for update;
      perform pg_sleep(0.5);
      update public.sport_matches set home_score = ${home_score} where id = '${match}'`);
  const second = score(2);
  await pause();
  const added = await cohost.client.from('sport_teams').insert({ event_id: event, name: 'Sharks' });
  expect(added.error).toBeNull();
  await second;

  const third = score(3);
  await pause();
  // The Lions play in the locked match, so removing them has to reach that match too. Selecting
  // the id proves that the row was deleted.
  const removed = await cohost.client.from('sport_teams').delete().eq('id', lions).select('id');
  expect(removed).toMatchObject({ error: null, data: [{ id: lions }] });
  await third;
});

test('removing a team promotes its opponents in a knockout', async () => {
  const { event, teams } = await createMatchDay('soccer', ['A', 'B', 'C', 'D'], 'knockout');
  // Without a pair, both team ids are undefined and the places stay empty, as in a final that
  // waits for its teams.
  const match = (round_number: number, match_number: number, [home_team_id, away_team_id]: string[] = []) =>
    backend.insert('sport_matches', {
      event_id: event,
      round_number,
      match_number,
      home_team_id,
      away_team_id,
    });
  const [a, b, c, d] = teams;
  // The final is created before the semi-finals, so that their winners have a place to move into.
  const final = await match(2, 1);
  const [first, second] = [await match(1, 1, [a, b]), await match(1, 2, [c, d])];
  const finalists = async () =>
    (
      await backend.sql('select home_team_id, away_team_id, status from sport_matches where id = $1', [final])
    )[0];
  await save(first, { status: 'completed', home_score: 1 });
  await save(second, { status: 'completed', home_score: 1 });
  expect(await finalists()).toEqual({ home_team_id: a, away_team_id: c, status: 'scheduled' });
  await coach.client.from('sport_teams').delete().eq('id', a);
  // B lost the semi-final, but takes the place of A in the final once A is removed.
  expect(await finalists()).toEqual({ home_team_id: b, away_team_id: c, status: 'scheduled' });
  // A deleted match has no winner, so the other finalist wins.
  await coach.client.from('sport_matches').delete().eq('id', second);
  // The place of C becomes empty, and the final is completed without having been played.
  expect(await finalists()).toEqual({ home_team_id: b, away_team_id: null, status: 'completed' });
  await backend.sql('delete from events where id = $1', [event]);
});

test('counts simultaneous goals, and a retried one once', async () => {
  const { event, teams } = await createMatchDay('soccer');
  const match = await fixture(event, teams);
  // The extra fields let a caller add an id, by which a repeated call for the same goal is
  // recognised.
  const goal = (who: Person, more = {}) =>
    who.client.rpc('log_goal', { p_match_id: match, p_is_home: true, p_player_name: 'Pule', ...more });
  const p_id = '00000000-0000-4000-8000-000000000001';
  // Four calls at the same time count as three goals, because the last two share an id. None of
  // them may overwrite the score of another.
  await Promise.all([goal(coach), goal(cohost), goal(coach, { p_id }), goal(coach, { p_id })]);
  // Another retry returns the current score without raising it, so a device can repeat a call
  // whose answer was lost.
  expect((await goal(coach, { p_id })).data).toEqual({ homeScore: 3, awayScore: 0 });
  expect((await goal(stranger)).error?.message).toContain('permission denied');
  expect((await backend.sql('select id from sport_match_events where match_id = $1', [match])).length).toBe(
    3,
  );
  expect((await coach.client.rpc('recompute_top_scorers', { p_event_id: event })).data).toMatchObject([
    { player_name: 'Pule', value: 3, position: 1 },
  ]);
});

test('a knockout ends the match and names its winner', async () => {
  const { event } = await createMatchDay('boxing', []);
  // The player is inserted first, because the athlete's row refers to it.
  const athlete = async (name: string) =>
    backend.insert('sport_athletes', {
      event_id: event,
      name,
      player_id: await backend.insert('players', { full_name: name }),
    });
  const match = await backend.insert('sport_matches', {
    event_id: event,
    home_athlete_id: await athlete('Sizwe'),
    away_athlete_id: await athlete('Johan'),
    status: 'live',
  });
  const land = (player_name: string) =>
    coach.client
      .from('sport_match_events')
      .insert({ event_id: event, match_id: match, event_type: 'ko', player_name });
  const readMatch = async () =>
    (await backend.sql('select status, result from sport_matches where id = $1', [match]))[0];
  // A name that belongs to neither athlete can't decide the match, so it stays live.
  await land('Nobody');
  expect(await readMatch()).toEqual({ status: 'live', result: null });
  // The name is matched without regard to case or surrounding spaces, and the home athlete wins.
  await land(' sizwe ');
  expect(await readMatch()).toEqual({ status: 'completed', result: 'home_win' });
});

test('only the database writes match cards, and only the team writes matches', async () => {
  const { event, teams } = await createMatchDay('soccer');
  const match = await fixture(event, teams);
  const card = await cardOf(event);
  const forged = { home: { name: 'A' }, away: { name: 'B' }, status: 'live', home_score: 99, away_score: 0 };
  // Even the author of the event can't replace its card: the rest of the row is theirs to edit,
  // but this column keeps its value.
  await coach.client.from('events').update({ match_card: forged }).eq('id', event);
  expect(await cardOf(event)).toEqual(card);
  const { data } = await stranger.client
    .from('events')
    .insert({ author_id: stranger.id, title: 'Concert', match_card: forged })
    .select('match_card')
    .single();
  // The insert is accepted, but the card sent with it is dropped.
  expect(data).toEqual({ match_card: null });

  // The update finds no row that a stranger may change, so save returns undefined.
  expect(await save(match, { home_score: 9 }, stranger)).toBeUndefined();
  // These kinds are sent by the database when a match changes. Asking for them directly reaches 0
  // people, even for the coach.
  for (const kind of ['sport_goal', 'sport_result', 'sport_fixture'])
    for (const who of [coach, stranger])
      expect((await who.client.rpc('send_notification', { p_type: kind, p_subject_id: match })).data).toBe(0);
});

test('hides teams and scores from users who have blocked the host', async () => {
  const { event, teams } = await createMatchDay('soccer', ['I will find you', 'Bulls']);
  const wary = await backend.person('wary_fan');
  await backend.insert('sport_event_followers', { event_id: event, user_id: wary.id });
  // The fan followed the event before blocking the host, so the block has to outweigh the follow.
  await wary.client.from('user_blocks').insert({ blocker_id: wary.id, blocked_id: coach.id }).throwOnError();
  const match = await fixture(event, teams);
  // The goal is saved by the co-host, who isn't blocked, and must still not reach the fan who
  // blocked the host.
  await save(match, { status: 'live', home_score: 1 }, cohost);
  await save(match, { status: 'completed' });
  // The other fan gets the fixture, the goal and the result, so the empty list below comes from
  // the block and not from a lack of notifications.
  expect(await notificationTitlesOf(event)).toHaveLength(3);
  expect(await backend.sql('select title from notifications where recipient_id = $1', [wary.id])).toEqual([]);

  // Resetting the result doesn't send the team names of a suspended event.
  await coach.client
    .from('sport_teams')
    .update({ name: 'Pay 082 000 0000' })
    .eq('id', teams[0])
    .throwOnError();
  await backend.sql('update events set auto_hidden = true where id = $1', [event]);
  // Reopening the match would normally rewrite the result notification, and with it bring in the
  // new team name.
  await save(match, { status: 'live' });
  const notifications = await backend.sql('select title, body from notifications where event_id = $1', [
    event,
  ]);
  expect(JSON.stringify(notifications)).not.toContain('Pay');
});

test('a removed match sends no notifications, and its predictions name no team', async () => {
  const { event, teams } = await createMatchDay('soccer');
  const match = await fixture(event, teams);
  const call = { p_event: event, p_side: 'home', p_team: teams[0] };
  await fan.client.rpc('cast_match_prediction', call).throwOnError();
  // Marks the event as deleted and keeps its rows, so the saves below still find a match to
  // change.
  await backend.sql(`update events set status = 'deleted', deleted_at = now() where id = $1`, [event]);
  await coach.client
    .from('sport_teams')
    .update({ name: 'Pay 082 000 0000' })
    .eq('id', teams[0])
    .throwOnError();
  await save(match, { status: 'live', home_score: 1 });
  await save(match, { status: 'completed' });
  await fixture(event, teams);
  // An award is another way to send a text chosen by the host, so it is tried as well.
  const award = await backend.insert('event_awards', {
    event_id: event,
    created_by: coach.id,
    recipient_user_id: fan.id,
    award_label: 'Pay me',
    is_published: true,
  });
  await coach.client.rpc('send_notification', { p_type: 'rating', p_subject_id: award }).throwOnError();
  // The first entry is the fixture sent before the removal. After it, only the cancellation may
  // follow.
  expect((await notificationTitlesOf(event)).slice(1)).toEqual(['🚫 Event Cancelled']);
  // The prediction was cast before the removal, yet the tally is empty, so no team name is shown
  // to guests.
  expect((await backend.guest().rpc('prediction_tally', { p_event: event })).data).toMatchObject({
    total: 0,
    tally: {},
  });
});

test('rejects predictions after the final whistle', async () => {
  const { event, teams } = await createMatchDay('soccer');
  const match = await fixture(event, teams);
  // The same call is made before and after the final whistle, so only the state of the match can
  // explain the different answers.
  const call = () =>
    fan.client.rpc('cast_match_prediction', { p_event: event, p_side: 'home', p_team: teams[0] });
  expect((await call()).data).toEqual({ total: 1, tally: { Lions: 1 } });
  // Renaming a team keeps its predictions.
  await coach.client.from('sport_teams').update({ name: 'Zola Lions' }).eq('id', teams[0]);
  // The tally uses the current name of the team, so the vote moves to the new name instead of
  // being split between two.
  const tally = await fan.client.rpc('prediction_tally', { p_event: event });
  expect(tally.data).toEqual({ total: 1, tally: { 'Zola Lions': 1 } });
  await save(match, { status: 'completed' });
  expect((await call()).error?.message).toContain('it has been played');
  expect((await backend.guest().rpc('prediction_tally', { p_event: event })).data).toMatchObject({
    is_over: true,
  });
});

test('accepts cup predictions until the final has been played', async () => {
  const { event, teams } = await createMatchDay('soccer', ['Lions', 'Bulls', 'Hawks']);
  const isOver = async () => (await fan.client.rpc('prediction_tally', { p_event: event })).data.is_over;
  await save(await fixture(event, teams), { home_score: 1, status: 'completed' });
  // One of the two matches has been played, and the Hawks haven't appeared yet. Until predictions
  // close, the field is missing rather than false.
  expect(await isOver()).toBeUndefined();
  await save(await fixture(event, [teams[0], teams[2]]), { home_score: 1, status: 'completed' });
  expect(await isOver()).toBe(true);
});

test('deletes an event with matches and updates open panels', async () => {
  const { event, teams } = await createMatchDay('soccer');
  const match = await fixture(event, teams);
  // Collects the messages on the event's channel while the match is saved. An open panel relies on
  // them to know that it should reload.
  expect(await backend.newsOf(`event:${event}`, () => save(match, { status: 'live' }))).toContain('match');
  await backend.sql('delete from events where id = $1', [event]);
  // The standings must be empty too once the event and its match are gone.
  expect(await backend.sql('select id from sport_league_table where event_id = $1', [event])).toEqual([]);
});
