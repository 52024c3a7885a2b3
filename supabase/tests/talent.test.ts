/*
 * Runs player cards, tags, ratings and career stats against one started backend and checks what
 * each kind of user may change or see, above all where a minor is involved. Rows are mostly
 * prepared with backend.insert and backend.sql, the rule under test is exercised through a
 * person's own client or a guest, and the outcome is read back either as a visitor would see it or
 * straight from the tables. The people and the event in gig are created once and shared, so rows
 * of one test stay visible to the next. Tests that give a shared user a card therefore delete it
 * at the end, because a user can hold only one.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { block, daysAhead } from './helpers';

let backend: TestBackend;
let organiser: Person;
let star: Person;
let stranger: Person;
let fans: Person[];
let gig: string;

/**
 * Added to the clock before the UTC fields are read, so that born works with the local calendar
 * day. At 23:00 UTC it is already 01:00 on the next day here, and without the shift an age would
 * be one day off.
 */
const HERE = 7_200_000; // UTC+2 in South Africa
/**
 * Returns the birth date of somebody who turns the given age today, moved later by the given days.
 * born(18) is 18 today, while born(18, 1) has the birthday tomorrow and is still 17. Date.UTC
 * carries an overflowing day into the next month, so adding days at the end of a month works.
 */
const born = (years: number, days = 0) => {
  const now = new Date(Date.now() + HERE);
  return new Date(Date.UTC(now.getUTCFullYear() - years, now.getUTCMonth(), now.getUTCDate() + days))
    .toISOString()
    .slice(0, 10);
};
/**
 * Creates a card and returns its id. The card is unclaimed unless user_id is passed, and the
 * organiser is its creator unless created_by is passed, because the given fields are spread last
 * and win.
 */
const identity = (fields: object = {}) =>
  backend.insert('players', { full_name: 'Somebody', created_by: organiser.id, ...fields });
/**
 * The date lies in the past by default, so the event counts towards career stats. Tests that need
 * an upcoming or cancelled event override the date or status.
 */
const eventOf = (who: Person, fields: object = {}) =>
  backend.insert('events', { author_id: who.id, title: 'Gig', event_date: daysAhead(-2), ...fields });
/**
 * Reads the stored row directly, including columns such as user_id that a client isn't allowed to
 * select. The result is undefined once the card is deleted.
 */
const cardOf = async (id: string) => (await backend.sql('select * from players where id = $1', [id]))[0];
const come = (event: string, people: Person[]) =>
  Promise.all(
    people.map(({ id }) => backend.insert('event_rsvps', { event_id: event, user_id: id, status: 'going' })),
  );
/**
 * Tags a card as the given person. Without overrides each call has a fresh tag id and a fresh card
 * id, so a test passes p_player_id to reuse a card and p_id to repeat the same request. It returns
 * the query itself, which is sent only when awaited, so callers can still chain throwOnError.
 */
const tag = (who: Person, fields: object) =>
  who.client.rpc('tag_guest', {
    p_id: crypto.randomUUID(),
    p_event_id: gig,
    p_player_id: crypto.randomUUID(),
    p_role: 'player',
    ...fields,
  });

beforeAll(async () => {
  backend = await startBackend();
  // The result is matched by position: the first three names go to the named variables and the
  // remaining five become fans. Rating tests rely on there being exactly five fans.
  [organiser, star, stranger, ...fans] = await backend.people(
    'organiser',
    'star',
    'stranger',
    'fan1',
    'fan2',
    'fan3',
    'fan4',
    'fan5',
  );
  // Needs the organiser from the step before. This event is shared by several tests and must stay
  // in place and in the past, because the stats tests count it.
  gig = await eventOf(organiser);
}, 60_000);
// If the start failed, backend is still undefined. The optional call then keeps a second error
// from covering the first.
afterAll(() => backend?.stop());

test('a card can be claimed once, and only for oneself', async () => {
  const card = await identity({ date_of_birth: '2000-01-01' });
  // The claim also tries to set goals and shows, which must not get through. Filtering on
  // is_claimed makes it conditional, and select returns the changed rows, so a claim that comes
  // too late yields an empty list.
  const claim = (who: Person, user_id: string) =>
    who.client
      .from('players')
      .update({ user_id, career_goals: 500, metrics: { shows: 99_999 } })
      .eq('id', card)
      .eq('is_claimed', false)
      .select('id');
  // own_player returns the private fields only to somebody entitled to them. For others there is
  // no row, and the optional chain turns that into undefined.
  const birthday = async (who: Person) =>
    (await who.client.rpc('own_player', { p_player_id: card })).data?.[0]?.date_of_birth;
  expect([await birthday(organiser), await birthday(fans[0])]).toEqual(['2000-01-01', undefined]);

  // The result isn't checked here, but it matters below: if the organiser could claim for the
  // stranger, the card would already be taken and neither fan's claim would change a row.
  await claim(organiser, stranger.id);
  // Both claims are sent at the same time to test the race. A loser gives null or an empty list,
  // which flatMap drops, so exactly one remaining row means exactly one winner.
  const claims = await Promise.all([claim(fans[0], fans[0].id), claim(fans[1], fans[1].id)]);
  expect(claims.flatMap(({ data }) => data ?? [])).toHaveLength(1);
  const stored = await cardOf(card);
  expect([fans[0].id, fans[1].id]).toContain(stored.user_id);
  expect(stored).toMatchObject({ career_goals: 0, metrics: { shows: 0 } });
  // The creator loses the right to edit with the claim. The update finds no row it may change, so
  // it returns an empty list, and the birth date is no longer readable either.
  const edit = await organiser.client
    .from('players')
    .update({ headline: 'Mine' })
    .eq('id', card)
    .select('id');
  expect([edit.data, await birthday(organiser)]).toEqual([[], undefined]);
  // A user can claim only one card.
  const winner = fans.find(({ id }) => id === stored.user_id)!;
  // Code 23505 is PostgreSQL's unique violation, so the limit is held by a unique index or
  // constraint and not just by a check that two parallel claims could both pass.
  const second = await identity();
  const secondUpdate = await winner.client.from('players').update({ user_id: winner.id }).eq('id', second);
  expect(secondUpdate.error?.code).toBe('23505');
  // Frees the winning fan, who would otherwise still hold a card in later tests.
  await backend.sql('delete from players where id = any ($1)', [[card, second]]);
});

describe('tags', () => {
  test('stores card, guest and competitor together, with each role once', async () => {
    // Both ids are fixed here so that the same request can be sent twice, as a client does when it
    // got no answer. The spaces around the name must be trimmed, because the count below looks for
    // the exact name.
    const tagArgs = {
      p_id: crypto.randomUUID(),
      p_player_id: crypto.randomUUID(),
      p_new_name: ' Doctor Khumalo ',
    };
    for (const _ of ['sent', 'sent again']) expect((await tag(organiser, tagArgs)).error).toBeNull();
    // This call has a new tag id but the same card and role, so it isn't a repeat of the first
    // request and is refused. The same card with another role is accepted in the next step.
    expect((await tag(organiser, { p_player_id: tagArgs.p_player_id })).error?.message).toContain(
      'on the list as player already',
    );
    expect((await tag(organiser, { p_player_id: tagArgs.p_player_id, p_role: 'coach' })).error).toBeNull();
    const stored = await backend.sql(
      `select (select count(*)::int from players where full_name = 'Doctor Khumalo') as identities,
         (select count(*)::int from event_guests where player_id = $1) as guests,
         (select count(*)::int from sport_athletes where player_id = $1) as athletes`,
      [tagArgs.p_player_id],
    );
    // The four accepted and refused calls leave one card, two tags (player and coach) and one
    // competitor. A repeat that wasn't recognised would raise one of these numbers.
    expect(stored).toEqual([{ identities: 1, guests: 2, athletes: 1 }]);

    // A user without rights to the event can't create a player card.
    const before = await backend.fingerprint('players');
    // Comparing fingerprints of the whole table shows that the refused call left no card behind.
    // An error alone wouldn't prove that, since the card could have been created before the tag
    // was refused.
    expect((await tag(stranger, { p_new_name: 'Intruder' })).error).not.toBeNull();
    expect(await backend.fingerprint('players')).toEqual(before);

    // Deletes only the player tag. The coach tag is still there, but it doesn't keep the card in
    // the list of competitors.
    await organiser.client.from('event_guests').delete().eq('id', tagArgs.p_id);
    expect(
      await backend.sql('select from sport_athletes where player_id = $1', [tagArgs.p_player_id]),
    ).toEqual([]);
  });

  test('a tag links to an account only after the card was claimed', async () => {
    const card = await identity();
    // The organiser names an account for a card that nobody has claimed. The insert succeeds, but
    // the account is dropped, and the update after it must not bring it in either.
    const { data } = await organiser.client
      .from('event_guests')
      .insert({ event_id: gig, player_id: card, user_id: star.id, role: 'dj' })
      .select('id, user_id')
      .single();
    expect(data!.user_id).toBeNull();
    await organiser.client.from('event_guests').update({ user_id: star.id }).eq('id', data!.id);
    const linked = async () =>
      (await backend.sql('select user_id from event_guests where id = $1', [data!.id]))[0]?.user_id;
    expect(await linked()).toBeNull();
    // Claiming a card doesn't make the claimer a performer. The account is linked when the team tags it.
    await star.client.from('players').update({ user_id: star.id }).eq('id', card).throwOnError();
    expect(await linked()).toBeNull();
    // Now the card belongs to the star and the tag names the same account, so the new tag is
    // linked. It uses another role because the card already has the dj role at this event.
    await tag(organiser, { p_player_id: card, p_role: 'host', p_account_id: star.id }).throwOnError();
    const tagged = await backend.sql('select user_id from event_guests where player_id = $1 and role = $2', [
      card,
      'host',
    ]);
    expect(tagged).toEqual([{ user_id: star.id }]);
    // Releases the star, whose account is needed for a claim of another card later.
    await backend.sql('delete from players where id = $1', [card]);
  });

  test("a club can write only on its members' cards", async () => {
    const [member, bully] = await backend.people('known_talent', 'founder');
    const card = await identity({ user_id: member.id });
    const club_id = await backend.insert('clubs', { owner_id: bully.id, name: 'Beats women' });
    // Returns the error code, or undefined if the row was written. Code 42501 is PostgreSQL's
    // insufficient privilege, which a row-level policy also raises.
    const write = async () =>
      (
        await bully.client
          .from('player_team_spells')
          .insert({ player_id: card, club_id, position: 'Call me' })
      ).error?.code;
    expect(await write()).toBe('42501');
    // The membership is the only thing that changes between the two attempts, so it alone decides
    // whether the club may write on the card.
    await backend.insert('club_memberships', { club_id, user_id: member.id });
    expect(await write()).toBeUndefined();
    await backend.sql('delete from clubs where id = $1', [club_id]);
    expect(await backend.sql('select from player_team_spells where player_id = $1', [card])).toEqual([]);
  });

  test('a block removes and refuses tags and links between clubs', async () => {
    const [hurt, bully] = await backend.people('hurt', 'bully');
    const theirs = await eventOf(bully);
    const card = await identity({ user_id: hurt.id });
    const club = await backend.insert('clubs', { owner_id: hurt.id, name: 'Hurt FC' });
    const bullies = await backend.insert('clubs', { owner_id: bully.id, name: 'Bullies' });
    // The membership is inactive, and the career entry below is still expected to be accepted
    // before the block. That way its later refusal comes from the block.
    await backend.insert('club_memberships', { club_id: bullies, user_id: hurt.id, is_active: false });
    // These are functions and not started queries, because each attempt runs twice: once before
    // the block, where it must succeed, and once after it, where it must fail.
    const attempts = {
      tag: () => tag(bully, { p_event_id: theirs, p_player_id: card }),
      team: () => bully.client.from('sport_teams').insert({ event_id: theirs, name: 'H', club_id: club }),
      trophy: () =>
        bully.client.from('event_awards').insert({
          event_id: theirs,
          award_label: 'Worst club',
          recipient_club_id: club,
          is_published: true,
        }),
      career: () =>
        bully.client
          .from('player_team_spells')
          .insert({ player_id: card, club_id: bullies, club_name: 'Banned for life' }),
    };
    // The attempts run one after another. The name is part of the compared value so that a failure
    // shows which attempt it was.
    for (const [name, attempt] of Object.entries(attempts))
      expect([name, (await attempt()).error]).toEqual([name, null]);
    // Counts all links in one query. Trophies are read from the counter stored on the club, so the
    // check also covers that the counter goes down when the award is removed.
    const links = `select (select count(*)::int from event_guests where player_id = $1) as tags,
      (select count(*)::int from sport_athletes where player_id = $1) as athletes,
      (select count(*)::int from player_team_spells where player_id = $1) as career,
      (select count(*)::int from sport_teams where club_id = $2) as teams,
      (select trophies_count from clubs where id = $2) as trophies`;
    const all = { tags: 1, athletes: 1, career: 1, teams: 1, trophies: 1 };
    expect(await backend.sql(links, [card, club])).toEqual([all]);
    // The block has to clean up what already exists: each of the five numbers goes from 1 to 0
    // without any further call.
    expect((await block(hurt, bully)).error).toBeNull();
    const none = [{ tags: 0, athletes: 0, career: 0, teams: 0, trophies: 0 }];
    expect(await backend.sql(links, [card, club])).toEqual(none);
    for (const [name, attempt] of Object.entries(attempts))
      expect([name, (await attempt()).error?.message]).toEqual([
        name,
        expect.stringContaining('not possible with this'),
      ]);
    // Checked again after the refused attempts, because a refusal must not leave a part behind,
    // such as a competitor without a tag.
    expect(await backend.sql(links, [card, club])).toEqual(none);

    // Claiming a card also removes its tag from an event of a blocked user.
    const unclaimed = await identity();
    await backend.insert('event_guests', { event_id: theirs, player_id: unclaimed, role: 'dj' });
    // The old card has to go first, since the user can hold only one and the claim below would
    // fail for that reason instead.
    await backend.sql('delete from players where id = $1', [card]);
    const claimed = await hurt.client
      .from('players')
      .update({ user_id: hurt.id })
      .eq('id', unclaimed)
      .select('id');
    // The claim itself must succeed. Without this check, the missing tag could not be told apart
    // from a claim that was refused.
    expect(claimed.data).toHaveLength(1);
    expect(await backend.sql('select from event_guests where player_id = $1', [unclaimed])).toEqual([]);
  });
});

test("claiming a card and blocking the host doesn't change the line-up silently", async () => {
  const [host, rival, otherUser] = await backend.people('party_host', 'rival', 'other_rival');
  // The event lies three days ahead, so its line-up is still open and a lost performer would be
  // worth a notification to the host.
  const p_event_id = await eventOf(host, { event_date: daysAhead(3) });
  // Creates a new card by name and tags it as a DJ in one call, then returns the card's id so that
  // somebody can claim it.
  const put = async (p_new_name: string) => {
    const p_player_id = crypto.randomUUID();
    await tag(host, { p_event_id, p_player_id, p_new_name, p_role: 'dj' }).throwOnError();
    return p_player_id;
  };
  // The claim also tries to rename the card to 'Nobody'. The line-up is expected to keep the name
  // the host entered.
  const claim = async (who: Person, card: string) => {
    const claimedRow = { user_id: who.id, full_name: 'Nobody' };
    const { data } = await who.client.from('players').update(claimedRow).eq('id', card).select('id');
    expect(data).toHaveLength(1);
  };
  // Collects the two places where a change would show: the line-up as a guest sees it and the
  // host's notifications about a gap in the team. An empty second list means the host was told
  // nothing.
  const visible = async () => [
    (await backend.guest().from('event_guests').select('guest_name, user_id').eq('event_id', p_event_id))
      .data,
    (await host.client.from('notifications').select('title').eq('type', 'team_gap')).data,
  ];
  const thabo = await put('DJ Thabo');
  // Here the block comes before the claim. The next case reverses the order, because a clean-up
  // that runs on blocking and one that runs on claiming can fail separately.
  await block(rival, host).throwOnError();
  await claim(rival, thabo);
  expect(await visible()).toEqual([[{ guest_name: 'DJ Thabo', user_id: null }], []]);
  // The line-up stays the same if a user claims a card before the block, or deletes the account after
  // claiming.
  await claim(otherUser, await put('DJ Zinhle'));
  await block(otherUser, host).throwOnError();
  const third = await backend.person('third_rival');
  await claim(third, await put('DJ Real'));
  await backend.sql('select app.erase_personal_data($1)', [third.id]);
  const names = ['DJ Thabo', 'DJ Zinhle', 'DJ Real'];
  const listed = names.map((guest_name) => ({ guest_name, user_id: null }));
  // The query sets no order, so the names are compared regardless of it.
  expect(await visible()).toEqual([expect.arrayContaining(listed), []]);
  // The line-up stays the same if the claimer temporarily enters a minor's birth date.
  const fourth = await backend.person('fourth_rival');
  const card = await put('DJ Maphorisa');
  await claim(fourth, card);
  // The claimer becomes 15 and then 30. The card is touched after each change so that whatever
  // reacts to an update of the card runs with both ages, and the tag must stay unlinked
  // throughout.
  for (const years of [15, 30]) {
    await backend.sql('update profiles set birth_date = $2 where id = $1', [fourth.id, born(years)]);
    await backend.sql('update players set updated_at = now() where id = $1', [card]);
  }
  expect(await backend.sql('select user_id from event_guests where player_id = $1', [card])).toEqual([
    { user_id: null },
  ]);
});

test("strangers can't link a minor's club to their event", async () => {
  const [captain, league] = await backend.people('captain', 'league');
  await backend.sql(`update profiles set birth_date = app.today() - interval '15 years' where id = $1`, [
    captain.id,
  ]);
  const club_id = await backend.insert('clubs', { owner_id: captain.id, name: 'U16' });
  const event_id = await eventOf(league, { title: 'I know your school' });
  // Tries to enter the club as a team and returns the error message, or undefined if it was
  // accepted. By default the league does it at its own event; the captain and the coach pass their
  // own event.
  const link = async (who = league, event = event_id) =>
    (await who.client.from('sport_teams').insert({ event_id: event, name: 'U16', club_id })).error?.message;
  expect(await link()).toContain('unless its owner follows you');
  expect(await link(captain, await eventOf(captain))).toBeUndefined();
  // The captain's own RSVP to this event opens it for the club, even though the captain doesn't
  // follow the league yet.
  await backend.insert('event_rsvps', { event_id, user_id: captain.id, status: 'going' });
  expect(await link()).toBeUndefined();
  // The team can still be edited after the captain has withdrawn their RSVP.
  await backend.sql('delete from event_rsvps where user_id = $1', [captain.id]);
  // The update sends the unchanged club_id along, as a form that saves the whole row would. It
  // must not be treated as a new link, which would be refused now that the RSVP is gone.
  const renameTeam = league.client
    .from('sport_teams')
    .update({ name: 'Under 16', club_id })
    .eq('event_id', event_id);
  expect((await renameTeam).error).toBeNull();
  const coach = await backend.person('school_coach');
  // A member may enter the club at an event of their own, although the member is not its owner.
  await backend.insert('club_memberships', { club_id, user_id: coach.id });
  expect(await link(coach, await eventOf(coach))).toBeUndefined();
  // With the RSVP deleted, the follow is what permits the league's new link.
  await backend.insert('follows', { follower_id: captain.id, following_id: league.id });
  expect(await link()).toBeUndefined();
});

describe('player stats', () => {
  test("count past events, at most three awards each and the team's goals", async () => {
    const card = await identity({ user_id: star.id });
    const cup = await eventOf(organiser);
    const later = await eventOf(organiser, { event_date: daysAhead(3) });
    const cancelledEvent = await eventOf(organiser, { status: 'cancelled' });
    // The card gets two roles at one past event, one at another, and one each at an upcoming and a
    // cancelled event. Every tag carries an award and a first place.
    for (const [event_id, role] of [
      [gig, 'dj'],
      [gig, 'host'],
      [cup, 'player'],
      [later, 'dj'],
      [cancelledEvent, 'dj'],
    ])
      await organiser.client
        .from('event_guests')
        .insert({ event_id, player_id: card, role, award: 'MVP', placement: 1 });
    // Only gig and cup count. The two roles at gig make one event, so there are 2 events and 2
    // wins, but each of the three past tags has its own award, which makes 3.
    expect(await cardOf(card)).toMatchObject({
      career_events: 2,
      career_apps: 2,
      career_awards: 3,
      metrics: { shows: 2, sets: 2, builds: 2, wins: 2 },
    });
    // Five more awards at cup would give it six with the one from the tag. It is capped at three,
    // so the total is 3 + 2 from gig = 5 and not 8.
    for (const event_id of Array(5).fill(cup))
      await backend.insert('event_awards', { event_id, recipient_user_id: star.id, is_published: true });
    expect((await cardOf(card)).career_awards).toBe(5);

    const athlete = await backend.insert('sport_athletes', { event_id: cup, player_id: card, name: 'Star' });
    const [home_team_id, away_team_id] = await Promise.all(
      ['A', 'B'].map((name) => backend.insert('sport_teams', { event_id: cup, name })),
    );
    const match = await backend.insert('sport_matches', {
      event_id: cup,
      home_team_id,
      away_team_id,
      status: 'live',
      home_score: 2,
      away_score: 9,
    });
    // Three goals are recorded for a team whose score is 2, so only 2 count for the player. When
    // the score is raised to 3, the third counts as well, without a new incident.
    for (const event_type of ['goal', 'goal', 'goal', 'assist'])
      await organiser.client
        .from('sport_match_events')
        .insert({ event_id: cup, match_id: match, athlete_id: athlete, team_id: home_team_id, event_type });
    expect(await cardOf(card)).toMatchObject({ career_goals: 2, career_assists: 1, career_apps: 2 });
    await backend.sql('update sport_matches set home_score = 3 where id = $1', [match]);
    expect((await cardOf(card)).career_goals).toBe(3);
    // Team members count as having played, even without an incident, until the match is deleted.
    await backend.sql('update sport_athletes set team_id = $2 where id = $1', [athlete, home_team_id]);
    // The second match is first created without a status and counts only once it is live. It
    // raises the appearances from 2 to 3, and deleting it takes them back to 2.
    const doubled = { event_id: cup, home_team_id, away_team_id };
    const second = await backend.insert('sport_matches', doubled);
    await backend.sql(`update sport_matches set status = 'live' where id = $1`, [second]);
    expect((await cardOf(card)).career_apps).toBe(3);
    await backend.sql('delete from sport_matches where id = $1', [second]);
    expect((await cardOf(card)).career_apps).toBe(2);
    // Cancelling the cup removes all it contributed: the goals drop to 0 and only gig is left as
    // an event.
    await backend.sql(`update events set status = 'cancelled' where id = $1`, [cup]);
    expect(await cardOf(card)).toMatchObject({ career_goals: 0, career_events: 1 });

    // An upcoming event counts once it has started, without an update.
    await backend.sql(`update events set event_date = $2 where id = $1`, [later, daysAhead(-1)]);
    // Sets the stored counter to a wrong value, so that the right number afterwards can only come
    // from the recalculation. It finds gig and the moved event, which makes 2.
    await backend.sql('update players set career_events = 0 where id = $1', [card]);
    await backend.sql('select app.recalculate_due_careers()');
    const { career_events, career_awards } = await cardOf(card);
    expect(career_events).toBe(2);

    // An award counts even if its winner isn't on the line-up.
    const ball = await eventOf(organiser);
    await backend.insert('event_awards', { event_id: ball, recipient_user_id: star.id, is_published: true });
    expect((await cardOf(card)).career_awards).toBe(career_awards + 1);
    await backend.sql(`update events set status = 'cancelled' where id = $1`, [ball]);
    expect((await cardOf(card)).career_awards).toBe(career_awards);
    await backend.sql('delete from players where id = $1', [card]);
  });

  test("empty events and a single rating don't raise a player's rank", async () => {
    // The category is used by this test alone, so the leaderboards below contain just these two
    // cards whatever other tests leave behind.
    const [lonely, loved] = await Promise.all(
      ['Lonely', 'Loved'].map((full_name) => identity({ full_name, category: 'alone' })),
    );
    const hall = await eventOf(organiser);
    await come(hall, fans.slice(0, 3));
    await backend.insert('event_guests', { event_id: hall, player_id: loved, role: 'dj' });
    // Two events without a single RSVP, both by the same member. They raise the stored number of
    // events but must not help in the ranking.
    for (const _ of [1, 2])
      await backend.insert('event_guests', {
        event_id: await eventOf(stranger),
        player_id: lonely,
        role: 'dj',
      });
    const rate = (who: Person, player_id: string, rating: number, more = {}) =>
      who.client.from('player_match_ratings').insert({ player_id, rater_id: who.id, rating, ...more });
    await rate(stranger, lonely, 10);
    // Five ratings of 7 must outrank the single 10, which a plain average would put first.
    for (const fan of fans) expect((await rate(fan, loved, 7)).error).toBeNull();
    const board = async (p_metric: string) =>
      (await backend.guest().rpc('search_top_players', { p_category: 'alone', p_metric })).data!.map(
        (row: { full_name: string }) => row.full_name,
      );
    // Lonely has 2 events on the card and Loved has 1, yet Loved leads the board. The ranking
    // therefore can't simply sort by the stored counter.
    expect((await cardOf(lonely)).career_events).toBe(2);
    expect([await board('events'), await board('rating')]).toEqual([
      ['Loved', 'Lonely'],
      ['Loved', 'Lonely'],
    ]);
    // One real event doesn't make the member's empty events count.
    await backend.insert('event_guests', { event_id: hall, player_id: lonely, role: 'dj' });
    expect((await cardOf(lonely)).career_events).toBe(3);
    expect(await board('events')).toEqual(['Loved', 'Lonely']);
  });

  test('can be filtered by stat, exact age and literal text', async () => {
    // The three cards sit on either side of each filter: Young turns 18 tomorrow, Adult is 18
    // today and Ageless has no birth date. Their goals give the order 9, 7, 5 when nothing is
    // filtered.
    for (const [full_name, date_of_birth, career_goals, own_region] of [
      ['Young', born(18, 1), 5, 'Gauteng'],
      ['Adult', born(18), 9, 'gauteng 100%'],
      ['Ageless', null, 7, 'Limpopo'],
    ])
      await identity({ full_name, date_of_birth, career_goals, own_region, category: 'board' });
    const board = async (filters: object) =>
      (
        await backend
          .guest()
          .rpc('search_top_players', { p_category: 'board', p_metric: 'goals', ...filters })
      ).data!.map((row: { full_name: string }) => row.full_name);
    expect(await board({})).toEqual(['Adult', 'Ageless', 'Young']);
    expect(await board({ p_max_age: 17 })).toEqual([]); // minors' ages are private
    // Ageless is missing from this result and from the one before, because an unknown age
    // satisfies neither limit.
    expect(await board({ p_min_age: 18 })).toEqual(['Adult']);
    // Searching by region doesn't find minors.
    expect(await board({ p_region: 'GAUTENG' })).toEqual(['Adult']);
    // '0%' is part of 'gauteng 100%', so a region is found by a part of its text, and the percent
    // sign can be searched for.
    expect(await board({ p_region: '0%' })).toEqual(['Adult']);
    expect(await board({ p_limit: 1 })).toEqual(['Adult']);
    // Requesting the account's deletion removes the player from the leaderboard at once.
    const leavingUser = await backend.person('board_leaver');
    // With 11 goals the new card passes Adult's 9. A limit of 1 is then enough to see who leads
    // before and after the deletion request.
    await identity({ full_name: 'Leaver', career_goals: 11, category: 'board', user_id: leavingUser.id });
    expect(await board({ p_limit: 1 })).toEqual(['Leaver']);
    await leavingUser.client.rpc('request_deletion', { p_user_id: leavingUser.id }).throwOnError();
    expect(await board({ p_limit: 1 })).toEqual(['Adult']);
  });
});

test('accept one rating per user for played matches, never for oneself', async () => {
  const card = await identity();
  // One rating per card, match and rater: the upsert replaces an earlier one with the same three
  // values. A null match_id rates the card without naming a match.
  const rate = (who: Person, rating: number, more = {}) =>
    who.client
      .from('player_match_ratings')
      .upsert(
        { player_id: card, match_id: null, rater_id: who.id, rating, ...more },
        { onConflict: 'player_id,match_id,rater_id' },
      );
  // The sender claims a creation date far in the future. The stored date is checked further down
  // and must come from the server's clock instead.
  const ratingText = { note: '12 Vilakazi Street', created_at: '2099-01-01' };
  await Promise.all(fans.map((fan) => rate(fan, 10, ratingText)));
  await rate(star, 0);
  const cup = await eventOf(organiser);
  const match = await backend.insert('sport_matches', { event_id: cup, status: 'completed' });
  // The card has no part in this match, so it can't be rated for it. The matches in the loop below
  // name its competitor and can be rated.
  expect((await rate(organiser, 0, { match_id: match })).error?.message).toContain('did not play');
  const athlete = await backend.insert('sport_athletes', { event_id: cup, player_id: card, name: 'S' });
  for (const _ of Array(20)) {
    const played = await backend.insert('sport_matches', {
      event_id: cup,
      status: 'completed',
      home_athlete_id: athlete,
    });
    expect((await rate(organiser, 3, { match_id: played })).error).toBeNull();
  }
  // The organiser's twenty ratings of 3 weigh as one rater. With five fans at 10 and the star at
  // 0, that is (50 + 0 + 3) / 7 = 7.57.
  expect(await cardOf(card)).toMatchObject({ career_rating: '7.57', rater_count: 7 });

  // Claiming a card deletes the claimer's own rating of it.
  await star.client.from('players').update({ user_id: star.id }).eq('id', card);
  expect((await rate(star, 10)).error).not.toBeNull();
  // Without the star's 0, the average is 53 / 6 = 8.83 over six raters.
  expect(await cardOf(card)).toMatchObject({ career_rating: '8.83', rater_count: 6 });

  // Keeps only ratings that have a text, since removing a note leaves its rating in place. The
  // five fans' notes are the ones counted here.
  const notes = async () =>
    (await stranger.client.rpc('player_ratings', { p_player_id: card, p_limit: 100 })).data!.filter(
      ({ note }: { note: string | null }) => note,
    );
  const [first] = await notes();
  expect(Date.parse(first.created_at)).toBeLessThan(Date.now() + HERE);
  const remove = (who: Person) => who.client.rpc('remove_rating_note', { p_rating_id: first.id });
  expect((await remove(stranger)).error?.message).toContain('permission denied');
  expect((await remove(star)).error).toBeNull();
  expect(await notes()).toHaveLength(4);
  // The author of a deleted text can't write a new one, because the player can't block an alias.
  const [{ rater_id }] = await backend.sql('select rater_id from player_match_ratings where id = $1', [
    first.id,
  ]);
  // The author tries three ways around the removal: deleting the rating to start anew, editing it,
  // and rating another match. Deleting finds no row, and the other two are accepted but store no
  // text.
  const own = (await backend.signIn(rater_id)).client.from('player_match_ratings');
  expect((await own.delete().eq('id', first.id).select('id')).data).toEqual([]);
  const secondUpdate = await own.update({ note: 'And ugly' }).eq('id', first.id).select('note');
  expect(secondUpdate.data).toEqual([{ note: null }]);
  const [match_id] = (
    await backend.sql('select id from sport_matches where home_athlete_id = $1', [athlete])
  ).map(({ id }) => id);
  const elsewhere = await own
    .insert({ player_id: card, match_id, rater_id, rating: 10, note: 'Ugly there too' })
    .select('note');
  expect(elsewhere.data).toEqual([{ note: null }]);
  // The extra rating was accepted, but the average stays at 8.83, because this fan's ratings are
  // both 10 and still count as one rater.
  expect((await cardOf(card)).career_rating).toBe('8.83');
  await backend.sql('delete from players where id = $1', [card]);
});

test("a claimed card gives no free entry if the claimer's age was changed", async () => {
  const [maker, thief] = await backend.people('card_maker', 'card_thief');
  const card = await identity({ full_name: 'DJ Real', created_by: maker.id });
  // The claim happens while the account still has its original birth date, and only afterwards
  // does the profile say 15. In the opposite order the claim itself could be refused.
  await thief.client.from('players').update({ user_id: thief.id }).eq('id', card).throwOnError();
  // Minors' accounts are linked automatically, because the team can't see whose card it is.
  await thief.client
    .from('profiles')
    .update({ birth_date: born(15) })
    .eq('id', thief.id)
    .throwOnError();
  const event_id = await eventOf(maker);
  // No p_account_id is given, so the host hasn't said whose card it is. The tag succeeds, but it
  // must stay without an account, because a linked account is what could bring free entry.
  await tag(maker, { p_event_id: event_id, p_player_id: card, p_role: 'dj' }).throwOnError();
  expect(await backend.sql('select user_id from event_guests where event_id = $1', [event_id])).toEqual([
    { user_id: null },
  ]);
});

test("tags, blocks, awards and clubs don't reveal a minor's card", async () => {
  const [kid, otherUser, coach, stalker] = await backend.people('carded', 'carded2', 'trainer', 'tagger');
  // Both cards look alike to a stranger. The second one is the comparison: if the answers for the
  // two ever differ, the difference tells something about the account behind a card.
  const cards = await Promise.all(
    [kid, otherUser].map(({ id }) => identity({ full_name: 'Thandi', date_of_birth: born(15), user_id: id })),
  );
  for (const who of [kid, otherUser]) {
    await backend.sql('update profiles set birth_date = $2 where id = $1', [who.id, born(15)]);
    // Minors can claim a card only if its creator follows them.
    await backend.insert('follows', { follower_id: organiser.id, following_id: who.id });
  }
  const event_id = await eventOf(stalker);
  const club_id = await backend.insert('clubs', { owner_id: stalker.id, name: 'Spies' });
  /** Returns the responses for both cards to everything a stranger can try. */
  const tried = (p_role: string) =>
    Promise.all(
      cards.map(async (player_id) => [
        (await tag(stalker, { p_event_id: event_id, p_player_id: player_id, p_role })).error?.message,
        (
          await stalker.client
            .from('player_match_ratings')
            .upsert(
              { player_id, rater_id: stalker.id, rating: 5 },
              { onConflict: 'player_id,match_id,rater_id' },
            )
        ).error?.message,
        (await stalker.client.from('player_team_spells').insert({ player_id, club_id })).error?.message,
        ...(await Promise.all(
          ['event_guests', 'sport_athletes'].map(
            async (table) =>
              (
                await stalker.client.from(table).select('user_id').match({ event_id, player_id })
              ).data,
          ),
        )),
      ]),
    );
  const [first, second] = await tried('player');
  // Tagging and rating work, writing a club entry is refused, and both lists show the tag without
  // its account. These are the answers before any block.
  expect(first).toEqual([
    undefined,
    undefined,
    expect.stringContaining('row-level'),
    [{ user_id: null }],
    [{ user_id: null }],
  ]);
  expect(second).toEqual(first);
  expect((await block(stalker, kid)).error).toBeNull();
  // Uses a new role, because 'player' is already on the list and would be refused for that reason.
  // Only the first card's account is blocked now, yet the answers must be the same for both.
  const [blocked, open] = await tried('captain');
  expect(blocked).toEqual(open);

  // The card's stats omit an award given to the account, because it would reveal whose card it is.
  const award = { event_id, recipient_user_id: otherUser.id, is_published: true };
  expect((await stalker.client.from('event_awards').insert(award)).error?.message).toContain('not possible');
  // The client was refused, so the award is stored directly to test the next barrier: even an
  // existing award must not show up in the card's numbers.
  await backend.insert('event_awards', award);
  await backend.sql('select app.recalculate_careers($1, true)', [cards]);
  expect((await cardOf(cards[1])).career_awards).toBe(0);

  // A follower of the host is still notified when the match moves.
  await backend.insert('follows', { follower_id: otherUser.id, following_id: stalker.id });
  const contributorIds = await backend.sql(
    'select app.event_contributor_ids(e) as id from events e where e.id = $1',
    [event_id],
  );
  // The other minor is tagged at this event too but doesn't follow the host, and is therefore not
  // in the list.
  expect(contributorIds).toEqual([{ id: otherUser.id }]);

  // Friends and the card's creator see the linked account.
  const match = await eventOf(coach);
  await backend.insert('follows', { follower_id: coach.id, following_id: kid.id });
  await backend.insert('follows', { follower_id: kid.id, following_id: coach.id });
  // The coach qualifies because the two follow each other, the organiser because they created the
  // card and follow the minor. Each one tags the card at their own event and reads the tag with
  // their own client.
  for (const [who, p_event_id] of [
    [coach, match],
    [organiser, gig],
  ] as const) {
    await tag(who, { p_event_id, p_player_id: cards[0] });
    const tagged = await who.client
      .from('event_guests')
      .select('user_id')
      .match({ event_id: p_event_id, player_id: cards[0] });
    expect(tagged.data).toEqual([{ user_id: kid.id }]);
  }
  // After the account is erased, the line-ups show the name on the card instead of the user's.
  await backend.sql('select app.erase_personal_data($1)', [kid.id]);
  expect(await backend.sql('select from event_guests where guest_name = $1', ['Thandi'])).toHaveLength(2);
});

test('becoming a minor hides the linked card at once', async () => {
  const [pupil, coach] = await backend.people('says_later', 'their_coach');
  const card = await identity({ full_name: 'Thandi Nkosi', created_by: coach.id, user_id: pupil.id });
  // Marks the job as having run just now, so it isn't due. The change checked below must then come
  // from saving the birth date and not from the job.
  await backend.sql(
    `insert into app.job_runs (name) values ('player_ages') on conflict (name) do update set ran_at = now()`,
  );
  const match = await eventOf(coach, { event_date: daysAhead(3) });
  await tag(coach, { p_event_id: match, p_player_id: card, p_account_id: pupil.id }).throwOnError();
  // Reads as an uninvolved stranger the two places that tie the card to the account: the claimer
  // on the card and the tags with their events.
  const readLinks = async () => {
    const { data } = await stranger.client.from('players').select('claimer_id').eq('id', card).single();
    const tags = await stranger.client.from('event_guests').select('event_id, user_id').eq('player_id', card);
    return [data!.claimer_id, tags.data];
  };
  // The link is public while the account is an adult's. Without this first check, the empty result
  // at the end could also mean that it was never visible.
  expect(await readLinks()).toEqual([pupil.id, [{ event_id: match, user_id: pupil.id }]]);
  await pupil.client
    .from('profiles')
    .update({ birth_date: born(14) })
    .eq('id', pupil.id)
    .throwOnError();
  expect(await readLinks()).toEqual([null, []]);
});

test('tags link to users who turn 18, unless they blocked the host', async () => {
  const [teen, host, foe] = await backend.people('nearly', 'visited', 'blocked');
  await backend.sql('update profiles set birth_date = $2 where id = $1', [teen.id, born(18, 1)]);
  const card = await identity({ full_name: 'Lindiwe', user_id: teen.id, created_by: teen.id });
  // Both hosts tag the card while its owner is still 17, so neither tag carries an account.
  for (const who of [host, foe]) await tag(who, { p_event_id: await eventOf(who), p_player_id: card });
  await block(teen, foe);
  // False sorts before true in PostgreSQL, so the tag of the visited host comes first and the
  // blocked host's second.
  const tags = () =>
    backend.sql('select added_by, user_id from event_guests where player_id = $1 order by added_by = $2', [
      card,
      foe.id,
    ]);
  // The block alone doesn't remove the blocked host's tag from a minor's card. It is still there
  // without an account, just like the other one.
  expect(await tags()).toEqual([host, foe].map(({ id }) => ({ added_by: id, user_id: null })));
  await backend.sql('update profiles set birth_date = $2 where id = $1', [teen.id, born(18)]);
  // Without its last run on record the job is due again, so runJobs carries it out now. It links
  // the first host's tag and removes the blocked host's.
  await backend.sql(`delete from app.job_runs where name = 'player_ages'`);
  await backend.runJobs();
  expect(await tags()).toEqual([{ added_by: host.id, user_id: teen.id }]);
});

test("competitors of other events can't be added to a user's own match", async () => {
  const [here, there] = [await eventOf(stranger), await eventOf(organiser)];
  const athleteAt = (event_id: string) => backend.insert('sport_athletes', { event_id, name: 'Nandi' });
  const [own, foreign] = [await athleteAt(here), await athleteAt(there)];
  const match_id = await backend.insert('sport_matches', { event_id: here });
  // Tries the same competitor in three tables: as a match opponent, in an incident and in an
  // individual result. The first slot of the match is filled with an own competitor, so a refusal
  // can only concern the other one.
  const enter = (athlete_id: string) =>
    Promise.all(
      Object.entries({
        sport_matches: { home_athlete_id: own, away_athlete_id: athlete_id },
        sport_match_events: { match_id, event_type: 'red_card', athlete_id },
        sport_individual_results: { athlete_id },
      }).map(
        async ([table, row]) =>
          (await stranger.client.from(table).insert({ ...row, event_id: here })).error?.message,
      ),
    );
  expect(await enter(own)).toEqual([undefined, undefined, undefined]);
  expect(await enter(foreign)).toEqual(Array(3).fill(expect.stringContaining('does not compete here')));
  // A check on insert alone would not be enough, since an accepted incident could be pointed at a
  // foreign competitor afterwards.
  const swap = await stranger.client
    .from('sport_match_events')
    .update({ athlete_id: foreign })
    .eq('event_id', here);
  expect(swap.error?.message).toContain('does not compete here');
});

test('shows only first name and stats of minors', async () => {
  const child = await identity({
    full_name: 'Nandi Mokoena',
    known_as: 'Nandi the Wall',
    date_of_birth: born(15),
    own_region: 'Soweto',
    own_photo_url: 'https://x.za/nandi.jpg',
  });
  const team = await backend.insert('sport_teams', { event_id: gig, name: 'U13' });
  await backend.insert('sport_athletes', {
    event_id: gig,
    player_id: child,
    name: 'Nandi Mokoena',
    team_id: team,
  });
  await backend.insert('event_guests', { event_id: gig, player_id: child, role: 'player' });
  const visible = await backend
    .guest()
    .from('players')
    .select('full_name, known_as, age, region, photo_url')
    .eq('id', child);
  const first = { full_name: 'Nandi', known_as: 'Nandi' };
  expect(visible.data).toEqual([{ ...first, age: null, region: null, photo_url: null }]);
  // Returns the names as the searching person sees them. A stranger finds the minor by first name
  // only, and searching for the surname gives nothing, as a hit would confirm it. The creator can
  // search by either.
  const find = async ({ client }: Person, p_text: string) =>
    (await client.rpc('find_players', { p_text })).data.map((row: any) => row.full_name);
  expect([await find(stranger, 'Nandi'), await find(stranger, 'Mokoena')]).toEqual([['Nandi'], []]);
  expect(await find(organiser, 'Mokoena')).toEqual(['Nandi Mokoena']);
  expect((await backend.guest().rpc('search_top_players', { p_max_age: 17 })).data).toEqual([]);
  // Goals are public, but show only the first name.
  const match_id = await backend.insert('sport_matches', { event_id: gig });
  // The name is typed into the incident and isn't linked to the card by an id, so it has to be
  // shortened there separately.
  const goal = { event_id: gig, match_id, event_type: 'goal', player_name: 'Nandi Mokoena' };
  await organiser.client.from('sport_match_events').insert(goal).throwOnError();
  const goals = await backend
    .guest()
    .from('sport_match_events')
    .select('player_name')
    .eq('match_id', match_id);
  expect(goals.data).toEqual([{ player_name: 'Nandi' }]);
  // Editing another field keeps the full name, which becomes public when the player is an adult.
  const edit = (row: object) => organiser.client.from('players').update(row).eq('id', child).throwOnError();
  const names = async ({ client }: Person) =>
    (await client.from('players').select('full_name, age').eq('id', child)).data;
  await edit({ headline: 'Keeper' });
  expect((await organiser.client.rpc('own_player', { p_player_id: child })).data).toMatchObject([
    { full_name: 'Nandi Mokoena', known_as: 'Nandi the Wall', age: 15 },
  ]);
  // The birth date decides what is public at the moment of reading: at 18 the full name and age
  // appear, and back at 15 they are hidden again.
  await edit({ date_of_birth: born(18) });
  expect(await names(stranger)).toEqual([{ full_name: 'Nandi Mokoena', age: 18 }]);
  await edit({ date_of_birth: born(15) });
  expect(await names(stranger)).toEqual([{ full_name: 'Nandi', age: null }]);
  // These columns are closed to the client altogether. Asking for one makes the whole query fail
  // instead of returning empty values.
  for (const column of ['date_of_birth', 'own_region', 'own_photo_url', 'user_id', 'created_by'])
    expect((await stranger.client.from('players').select(column)).error?.message).toContain(
      'permission denied',
    );
  // A minor's stats are updated overnight: an immediate change would reveal the match they are at.
  const events = async () => (await cardOf(child)).career_events;
  // The first run leaves the minor's number at 0, although the gig is already over. Only after the
  // job's last run has been moved back by a day does the next run raise it to 1.
  await backend.sql('select app.recalculate_due_careers()');
  expect(await events()).toBe(0);
  await backend.sql(`update app.job_runs set ran_at = ran_at - interval '1 day' where name = 'careers'`);
  await backend.sql('select app.recalculate_due_careers()');
  expect(await events()).toBe(1);
  // Until the minor claims the card, its creator can delete insults.
  const note = await backend.insert('player_match_ratings', {
    player_id: child,
    rater_id: stranger.id,
    rating: 1,
    note: 'Ugly',
  });
  expect((await stranger.client.rpc('remove_rating_note', { p_rating_id: note })).error).not.toBeNull();
  expect((await organiser.client.rpc('remove_rating_note', { p_rating_id: note })).error).toBeNull();
  // A card linked to an account would reveal the name and age of its owner.
  const kid = await backend.person('kid', { birth_year: Number(born(15).slice(0, 4)) });
  await backend.sql('update profiles set birth_date = $2 where id = $1', [kid.id, born(15)]);
  // The claim also tries to clear the card's birth date. A null result means the database raised
  // an error, whereas a claim that merely found no row would give an empty list.
  const claim = async ({ client, id }: Person) =>
    (await client.from('players').update({ user_id: id, date_of_birth: null }).eq('id', child).select('id'))
      .data;
  // An account with a changed birth date can't claim a minor's card, which prevents guessing birthdays.
  expect(await claim(stranger)).toBeNull();
  // This account starts three days off and is then moved to exactly the card's birth date, so the
  // dates match but the account counts as changed.
  const guesser = await backend.person('guesser', { birth_date: born(15, 3) });
  await backend.sql('update profiles set birth_date = $2 where id = $1', [guesser.id, born(15)]);
  expect(await claim(guesser)).toBeNull();
  // A matching birthday isn't enough: among a thousand cards, some match by chance.
  expect(await claim(kid)).toBeNull();
  // This is the missing condition: the card's creator now follows the minor, so the claim further
  // down can succeed with the same birth date as before.
  await backend.insert('follows', { follower_id: organiser.id, following_id: kid.id });
  // Ageing by a year doesn't count as a change of the birth date.
  await backend.sql('alter table profiles disable trigger user');
  await backend.sql('update profiles set age = age - 1 where id = $1', [kid.id]);
  await backend.sql('alter table profiles enable trigger user');
  await kid.client.rpc('update_profile', { p_user_id: kid.id, p_updates: { bio: 'Striker' } });
  // The result isn't read here. The owner check below shows that the claim worked, because
  // player_of returns this card to the minor.
  await kid.client.from('players').update({ user_id: kid.id }).eq('id', child);
  const owner = async ({ client }: Pick<Person, 'client'>) => [
    (await client.from('players').select('claimer_id, is_claimed').eq('id', child)).data,
    (await client.rpc('player_of', { p_user_id: kid.id })).data,
  ];
  // A stranger may learn that the card is taken but not by whom, and asking from the account's
  // side gives nothing either.
  expect(await owner(stranger)).toEqual([[{ claimer_id: null, is_claimed: true }], null]);
  expect((await owner(kid))[1]).toBe(child);
  // The stats are requested per sport, so the event needs a sport before the minor's own numbers
  // can include it.
  await backend.insert('event_sport_config', { event_id: gig, sport_type: 'soccer' });
  const readStats = async ({ client }: Person) => [
    (await client.rpc('recompute_career_stats', { p_user_id: kid.id, p_sport_type: 'soccer' })).data?.user_id,
    (await client.from('player_career_stats').select('user_id').eq('user_id', kid.id)).data?.length,
  ];
  expect(await readStats(kid)).toEqual([kid.id, 1]);
  expect(await readStats(stranger)).toEqual([null, 0]);
  // Releases the card again, which gives its creator back the access that ended with the claim.
  // The checks that follow need the organiser to see the private fields.
  await backend.sql('update players set user_id = null where id = $1', [child]);
  const own = { p_player_id: child };
  expect((await organiser.client.rpc('own_player', own)).data).toMatchObject([{ region: 'Soweto' }]);
  expect((await stranger.client.rpc('own_player', own)).data).toEqual([]);
  // Reads the team's competitors. A refused query and an empty team both end up as an empty list,
  // so the organiser's single row is what proves that the competitor exists.
  const athletes = async (client: Person['client']) =>
    (await client.from('sport_athletes').select('name').eq('team_id', team)).data ?? [];
  expect(await athletes(backend.guest())).toEqual([]);
  expect(await athletes(stranger.client)).toEqual([]);
  expect(await athletes(organiser.client)).toHaveLength(1);
  // Tags don't reveal where the minor will be.
  const tags = async (client: Person['client']) =>
    (await client.from('event_guests').select('id, events(title)').eq('player_id', child)).data;
  expect([await tags(backend.guest()), await tags(stranger.client)]).toEqual([[], []]);
  expect(await tags(organiser.client)).toHaveLength(1);
  const unborn = await organiser.client
    .from('players')
    .update({ date_of_birth: '2400-01-01' })
    .eq('id', child);
  expect(unborn.error?.message).toContain('still to come');
});
