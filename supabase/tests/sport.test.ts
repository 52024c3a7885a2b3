/*
 * Starts a real backend and checks, by writing through the clients of different people, which
 * changes the database accepts and how its counters, elections and tables follow. The first hook
 * creates five people and a shared set of rows, and the tests take the ids from module variables,
 * so that hook must finish first. Setup mostly uses backend.insert or raw SQL, while the behaviour
 * under test goes through a person's client, a guest or an RPC. Rows aren't reset between tests,
 * so several tests create their own clubs and events or compare with a value read beforehand.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';

type Db = Person['client'];

let backend: TestBackend;
let owner: Person;
let organiser: Person;
let cohost: Person;
let stranger: Person;
let admin: Person;
let event: string;
/**
 * Authored by the stranger, so the tests can pair an event the stranger owns with a match from
 * somebody else's event.
 */
let otherEvent: string;
let club: string;
let lions: string;
let bulls: string;
let match: string;
let guest: string;
let award: string;
let league: string;
let season: string;
let identity: string;

beforeAll(async () => {
  backend = await startBackend();
  [owner, organiser, cohost, stranger, admin] = await backend.people(
    'owner',
    'organiser',
    'cohost',
    'stranger',
    'admin',
  );
  // The permission table below never lists the admin as allowed, so each of its rows also shows
  // that this role alone doesn't open the write.
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  event = await backend.insert('events', { author_id: organiser.id, title: 'Cup', sport_type: 'soccer' });
  otherEvent = await backend.insert('events', { author_id: stranger.id, title: 'Elsewhere' });
  // This row is what puts the cohost next to the organiser among the managers of the event.
  await backend.insert('event_roles', { event_id: event, user_id: cohost.id, role: 'co_host' });
  club = await backend.insert('clubs', { owner_id: owner.id, name: 'Lions FC' });
  // Lions belong to the club and Bulls to none, but both are entered in the same event, as the
  // match between them needs.
  lions = await backend.insert('sport_teams', { event_id: event, name: 'Lions', club_id: club });
  bulls = await backend.insert('sport_teams', { event_id: event, name: 'Bulls' });
  match = await backend.insert('sport_matches', {
    event_id: event,
    home_team_id: lions,
    away_team_id: bulls,
  });
  identity = await backend.insert('players', {
    full_name: 'Thabo M',
    created_by: organiser.id,
    date_of_birth: '2004-02-29',
  });
  guest = await backend.insert('event_guests', {
    event_id: event,
    player_id: identity,
    added_by: organiser.id,
  });
  award = await backend.insert('event_awards', {
    event_id: event,
    award_label: 'MVP',
    recipient_club_id: club,
  });
  league = await backend.insert('competitions', { name: 'League', organizer_id: organiser.id });
  season = await backend.insert('seasons', { competition_id: league, name: '2026/27' });
}, 60_000);
// If startBackend fails, backend is still undefined, and the optional call keeps this hook from
// adding a second error.
afterAll(() => backend?.stop());

describe('permissions', () => {
  const roles = ['guest', 'stranger', 'owner', 'organiser', 'cohost', 'admin'] as const;
  // A guest has no Person, so that name is handled before the lookup among the five people.
  const client = (who: (typeof roles)[number]): Db =>
    who === 'guest' ? backend.guest() : { stranger, owner, organiser, cohost, admin }[who].client;
  const managers = ['organiser', 'cohost'];

  // Each entry holds the table to watch, a title, the roles that may write, and the write itself.
  // The number n makes repeated updates differ: when a guest is marked, refused roles send 1, the
  // organiser 2 and the cohost 3. With a fixed number, the cohost would write the value that the
  // organiser had just stored, and the update might look as if it had no effect.
  const attempts: [string, string, string[], (db: Db, n: number) => PromiseLike<unknown>][] = [
    [
      'clubs',
      'rename a club',
      ['owner'],
      (db) => db.from('clubs').update({ city: 'Durban' }).eq('id', club).select('id'),
    ],
    [
      'club_memberships',
      'put somebody into a club',
      [],
      (db) =>
        db.from('club_memberships').insert({ club_id: club, user_id: admin.id, role: 'coach' }).select('id'),
    ],
    [
      'club_memberships',
      "change an owner's role",
      ['owner'],
      (db) => db.from('club_memberships').update({ position: 'GK' }).eq('user_id', owner.id).select('id'),
    ],
    [
      'player_team_spells',
      'write a career',
      ['owner'],
      (db) => db.from('player_team_spells').insert({ player_id: identity, club_id: club }).select('id'),
    ],
    [
      'seasons',
      'rename a season',
      ['organiser'],
      (db) => db.from('seasons').update({ name: '2027' }).eq('id', season).select('id'),
    ],
    [
      'event_guests',
      'mark a guest',
      managers,
      (db, n) => db.from('event_guests').update({ rating: n }).eq('id', guest).select('id'),
    ],
    [
      'event_awards',
      'publish an award',
      managers,
      (db, n) =>
        db.from('event_awards').update({ stat_value: n, is_published: true }).eq('id', award).select('id'),
    ],
    [
      'sport_matches',
      'score a match',
      managers,
      (db, n) =>
        db.from('sport_matches').update({ home_score: n, away_score: 0 }).eq('id', match).select('id'),
    ],
    [
      'sport_match_events',
      'log a goal',
      managers,
      (db) =>
        db
          .from('sport_match_events')
          .insert({ event_id: event, match_id: match, event_type: 'goal' })
          .select('id'),
    ],
    [
      'sport_match_events',
      "log a goal under one's own event",
      [],
      (db) =>
        db
          .from('sport_match_events')
          .insert({ event_id: otherEvent, match_id: match, event_type: 'goal' })
          .select('id'),
    ],
    [
      'sport_live_commentary',
      "comment under one's own event",
      [],
      (db) =>
        db
          .from('sport_live_commentary')
          .insert({ event_id: otherEvent, match_id: match, author_id: stranger.id, text: 'Ha' })
          .select('id'),
    ],
    [
      'sport_teams',
      'enter a team',
      managers,
      (db) => db.from('sport_teams').insert({ event_id: event, name: 'Late' }).select('id'),
    ],
    [
      'sport_league_table',
      'write points',
      [],
      (db, n) =>
        db
          .from('sport_league_table')
          .update({ pts: 90 + n })
          .eq('team_id', bulls)
          .select('id'),
    ],
    [
      'players',
      'edit an unclaimed identity',
      ['organiser'],
      (db) => db.from('players').update({ headline: 'Striker' }).eq('id', identity).select('id'),
    ],
    [
      'player_career_stats',
      'write career figures',
      [],
      (db) =>
        db
          .from('player_career_stats')
          .insert({ user_id: owner.id, sport_type: 'soccer', goals: 99 })
          .select('id'),
    ],
    [
      'tournament_officials',
      'appoint an official',
      [],
      (db) =>
        db
          .from('tournament_officials')
          .insert({ competition_id: league, role: 'log_keeper', user_id: owner.id })
          .select('id'),
    ],
  ];

  // The first two entries fill the title. Refused roles go first, so the table still lacks the
  // permitted change while they try.
  test.each(attempts)('%s: %s', async (table, _, allowed, attempt) => {
    for (const who of roles.filter((name) => !allowed.includes(name))) {
      // Taken anew for each role, so a change is blamed on the role that made it.
      const before = await backend.fingerprint(table);
      // The client reports a refused write in its result instead of throwing, and an update that
      // matches no permitted row isn't an error at all. The result is therefore ignored and the
      // table compared instead.
      await attempt(client(who), 1);
      // The role stands on both sides so that a failed comparison names it.
      expect([who, await backend.fingerprint(table)]).toEqual([who, before]);
    }
    // The same write succeeds with permission, so the refusals above aren't caused by invalid data.
    for (const [at, who] of (allowed.length ? allowed : ['server']).entries()) {
      const before = await backend.fingerprint(table);
      // An empty list of roles becomes the single entry 'server', which writes with the service
      // client. The index plus 2 avoids the 1 that the refused roles sent.
      await attempt(who === 'server' ? await backend.service() : client(who as 'owner'), at + 2);
      expect([who, (await backend.fingerprint(table)) !== before]).toEqual([who, true]);
    }
  });
});

test("only the event's team can read the live commentary", async () => {
  await backend.insert('sport_live_commentary', {
    event_id: event,
    match_id: match,
    author_id: organiser.id,
    text: 'Sipho of the U13 waits at gate 3',
  });
  // Rows hidden by permissions are left out without an error, so the number of rows tells who can
  // read. The filter matters because the permission tests stored a comment under otherEvent as the
  // server, and that one mustn't be counted.
  const readBy = async (client: Db) =>
    ((await client.from('sport_live_commentary').select('text').eq('event_id', event)).data ?? []).length;
  expect(await Promise.all([organiser, cohost].map(({ client }) => readBy(client)))).toEqual([1, 1]);
  expect(await Promise.all([stranger.client, backend.guest() as Db].map(readBy))).toEqual([0, 0]);
});

describe('clubs', () => {
  // Read with SQL, so the stored counter is seen whatever a user may read.
  const members = async () =>
    (await backend.sql('select members_count from clubs where id = $1', [club]))[0].members_count;
  // The owner invites, and the extra fields are spread last, so a test can send a role or even a
  // status of its own.
  const invite = (invitee: Person, more = {}) =>
    owner.client
      .from('club_invitations')
      .insert({ club_id: club, inviter_id: owner.id, invitee_id: invitee.id, ...more })
      .select('id, status')
      .single();

  // The forged fields are dropped, not refused: the insert has to succeed, since its id is needed
  // for the update and the final read.
  test('ignore counts and honours sent by clients', async () => {
    const { data } = await stranger.client
      .from('clubs')
      .insert({
        owner_id: stranger.id,
        name: 'Fakes',
        is_verified: true,
        members_count: 900,
        trophies_count: 9,
      })
      .select('id')
      .single();
    await stranger.client.from('clubs').update({ events_count: 50, owner_id: owner.id }).eq('id', data!.id);
    const [storedClub] = await backend.sql('select * from clubs where id = $1', [data!.id]);
    // The one member is there although the client sent 900, and the later update changed neither
    // the owner nor events_count.
    expect(storedClub).toMatchObject({
      owner_id: stranger.id,
      is_verified: false,
      members_count: 1,
      trophies_count: 0,
      events_count: 0,
    });
  });

  test('an invitation can be answered once, by the invited user only', async () => {
    const player = await backend.person('player');
    // The permission tests have already added a member to this club as the server, so later counts
    // are compared with this value and not with a fixed number.
    const before = await members();
    const { data: invitation } = await invite(player, {
      role: 'coach',
      position: 'bench',
      status: 'accepted',
    });
    // The invitation was sent as already accepted, yet it starts out pending, so an inviter can't
    // answer for the invitee.
    expect(invitation!.status).toBe('pending');
    // 23505 is PostgreSQL's code for a unique violation: a second invitation is refused while the
    // first is still open.
    expect((await invite(player)).error?.code).toBe('23505');

    // Each answer also tries to raise the role to owner. The membership read further down still
    // has the offered role of coach, so an answer changes the status and not the offer.
    const respond = (who: Person, status: string) =>
      who.client
        .from('club_invitations')
        .update({ status, role: 'owner' })
        .eq('id', invitation!.id)
        .select('status');
    // Only the invited user can accept the invitation, not even the club's founder.
    for (const user of [stranger, owner]) expect((await respond(user, 'accepted')).data).toEqual([]);
    // The refused answers returned no rows, and they mustn't have moved the counter either.
    expect(await members()).toBe(before);
    // Three acceptances are sent at once, as impatient retries would be. One returns a row and the
    // other two match nothing, so the club gains one member and not three.
    const responses = await Promise.all([1, 2, 3].map(() => respond(player, 'accepted')));
    expect(responses.flatMap(({ data }) => data ?? [])).toHaveLength(1);
    // An accepted invitation is closed, so declining it afterwards matches no row.
    expect((await respond(player, 'declined')).data).toEqual([]);
    expect(await members()).toBe(before + 1);
    // The refusal now comes from the membership and no longer from an open invitation, hence the
    // different message.
    expect((await invite(player)).error?.message).toContain('already in the club');
    // Marking the profile as deleted takes the member out of the count, and clearing the mark
    // brings them back. The values are SQL expressions, so they are placed in the statement's
    // text: now() sent as a parameter wouldn't be called as a function.
    for (const [at, count] of [
      ['now()', before],
      ['null', before + 1],
    ]) {
      await backend.sql(`update profiles set deleted_at = ${at} where id = $1`, [player.id]);
      expect(await members()).toBe(count);
    }

    const own = () =>
      player.client.from('club_memberships').select('id, role, is_active').eq('user_id', player.id);
    const [membership] = (await own()).data!;
    expect(membership).toMatchObject({ role: 'coach', is_active: true });
    const change = (fields: object) =>
      player.client.from('club_memberships').update(fields).eq('id', membership.id).select('id');
    // Leaving is accepted, but the new role sent along with it isn't: the row read below is
    // inactive and still says coach.
    await change({ role: 'captain', is_active: false, left_at: '2026-12-24' });
    // Neither the former member nor, in the next statement, the owner can switch the membership
    // back on. Coming back would otherwise need no new invitation.
    await change({ is_active: true });
    await owner.client.from('club_memberships').update({ is_active: true }).eq('id', membership.id);
    expect((await own()).data).toMatchObject([{ role: 'coach', is_active: false }]);
    // The owner tries to leave as the player did. This one fails with an error, because the club
    // would be left without its owner.
    const ofOwner = await owner.client
      .from('club_memberships')
      .update({ is_active: false })
      .eq('user_id', owner.id);
    expect(ofOwner.error?.message).toContain('a club keeps its owner');
    // The player's departure has undone the increase from the acceptance.
    expect(await members()).toBe(before);
  });

  test('an expired invitation can only be repeated, and not across a block', async () => {
    const lateInvitee = await backend.person('late');
    const { data: old } = await invite(lateInvitee);
    // The expiry is moved into the past with SQL, which spares the test from waiting.
    await backend.sql(`update club_invitations set expires_at = now() - interval '1 minute' where id = $1`, [
      old!.id,
    ]);
    const accepted = await lateInvitee.client
      .from('club_invitations')
      .update({ status: 'accepted' })
      .eq('id', old!.id)
      .select('id');
    expect(accepted.data).toEqual([]);
    // The expired row doesn't stand in the way of a new invitation, unlike the open one in the
    // test before.
    expect((await invite(lateInvitee)).error).toBeNull();

    const hurt = await backend.person('hurt');
    await invite(hurt);
    // The invitation existed before the block. Blocking the inviter hides it from the invited user
    // and also stops new ones.
    await hurt.client.from('user_blocks').insert({ blocker_id: hurt.id, blocked_id: owner.id });
    expect((await hurt.client.from('club_invitations').select('id')).data).toEqual([]);
    expect((await invite(hurt)).error?.message).toContain('permission denied: not possible with this person');
  });

  test('count events and trophies once each', async () => {
    // A new club starts with both counters at zero, so the expected numbers don't depend on other
    // tests.
    const fresh = await backend.insert('clubs', { owner_id: owner.id, name: 'Counted' });
    const first = await backend.insert('sport_teams', { event_id: event, name: 'A', club_id: fresh });
    await backend.insert('sport_teams', { event_id: event, name: 'B', club_id: fresh });
    await backend.insert('sport_teams', { event_id: otherEvent, name: 'C', club_id: fresh });
    const prize = await backend.insert('event_awards', { event_id: event, recipient_club_id: fresh });
    // Object.values keeps the order of the selected columns, so each pair reads as events, then
    // trophies.
    const counts = async () =>
      Object.values(
        (await backend.sql('select events_count, trophies_count from clubs where id = $1', [fresh]))[0],
      );
    // Three teams in two events count as 2, and the award isn't published yet, so it counts as 0.
    expect(await counts()).toEqual([2, 0]);
    await backend.sql('update event_awards set is_published = true where id = $1', [prize]);
    // Team B still plays in the same event, so removing team A must leave the event counted.
    await backend.sql('delete from sport_teams where id = $1', [first]);
    expect(await counts()).toEqual([2, 1]);
    await backend.sql('delete from event_awards where id = $1', [prize]);
    await backend.sql('delete from sport_teams where event_id = $1', [otherEvent]);
    // Without its award the club has no trophy, and without team C it has lost its second event.
    expect(await counts()).toEqual([1, 0]);

    const cancelledEvent = await backend.insert('events', { author_id: organiser.id, title: 'Rained off' });
    await backend.insert('sport_teams', { event_id: cancelledEvent, name: 'D', club_id: fresh });
    expect(await counts()).toEqual([2, 0]);
    // A club's page omits events that were cancelled before they took place.
    for (const [status, events] of [
      ['cancelled', 1],
      ['published', 2],
    ] as const) {
      await organiser.client.from('events').update({ status }).eq('id', cancelledEvent);
      expect(await counts()).toEqual([events, 0]);
    }
    await organiser.client.from('events').update({ status: 'cancelled' }).eq('id', cancelledEvent);
    const [home_team_id, away_team_id] = await Promise.all(
      ['E', 'F'].map((name) =>
        backend.insert('sport_teams', { event_id: cancelledEvent, name, club_id: fresh }),
      ),
    );
    // A completed match shows that the event did take place. The cancelled event had dropped the
    // count to 1, and with this match it counts again, which gives 2.
    await backend.insert('sport_matches', {
      ...{ event_id: cancelledEvent, home_team_id, away_team_id },
      ...{ home_score: 3, status: 'completed' },
    });
    expect(await counts()).toEqual([2, 0]);
    // Deleting the event takes it out of the count even though a match was completed.
    await organiser.client.from('events').update({ status: 'deleted' }).eq('id', cancelledEvent);
    expect(await counts()).toEqual([1, 0]);
  });
});

describe('elections and predictions', () => {
  const vote = (who: Person, p_club: string, p_candidate: string) =>
    who.client.rpc('cast_role_vote', { p_competition: league, p_role: 'log_keeper', p_candidate, p_club });

  test('elect the leader at the threshold, with one vote per user', async () => {
    // The expected results below are worked out for this threshold, so it is set before the first
    // vote.
    await backend.sql('update competitions set vote_threshold = 3 where id = $1', [league]);
    // The stranger doesn't represent this club. This is checked before the club has entered a
    // round, so the missing role is reported ahead of the missing participation.
    expect((await vote(stranger, club, stranger.id)).error?.message).toContain('NOT_TEAM_REP');
    const round = await backend.insert('events', {
      author_id: organiser.id,
      title: 'Round',
      competition_id: league,
    });
    const enter = (club_id: string) =>
      backend.insert('sport_teams', { event_id: round, name: 'Team', club_id });
    // Only clubs that take part in the competition can vote.
    for (let index = 0; index < 3; index++) {
      // The stranger owns these clubs, so the role is right and the refusal comes from their
      // absence from the competition. Three of them would otherwise match the threshold.
      const idle = await backend.insert('clubs', { owner_id: stranger.id, name: 'Idle' });
      expect((await vote(stranger, idle, stranger.id)).error?.message).toContain('NOT_PLAYING');
    }
    await enter(club);
    const foundClub = async (who: Person) => {
      const id = await backend.insert('clubs', { owner_id: who.id, name: 'Founded' });
      await enter(id);
      return id;
    };
    // Promise.all keeps the input order: the owner gets second and third, and otherClubs holds the
    // clubs of the cohost, admin, organiser and stranger at indexes 0 to 3.
    const [second, third, ...otherClubs] = await Promise.all(
      [owner, owner, cohost, admin, organiser, stranger].map(foundClub),
    );
    const cast = async (...of: Parameters<typeof vote>) => (await vote(...of)).data;
    // Users can't be nominated by others.
    expect((await vote(owner, club, stranger.id)).error?.message).toContain('is not a candidate');
    // Voting for oneself makes the stranger a candidate, which is why the owner's vote for them
    // failed a line earlier and works from here on.
    expect(await cast(stranger, otherClubs[3], stranger.id)).toMatchObject({ leader_votes: 1 });
    // The owner votes through three clubs, and through one of them twice, but counts as one voter.
    // With the stranger's own vote that stays at 2 of 3 each time.
    for (const own of [club, second, third, third])
      expect(await cast(owner, own, stranger.id)).toEqual({ elected: false, leader_votes: 2, threshold: 3 });
    // The client retries after a lost response.
    for (const _ of 'ab')
      expect(await cast(cohost, otherClubs[0], stranger.id)).toMatchObject({
        elected: true,
        leader_votes: 3,
      });
    // A tie keeps the official in office. A lead of one vote replaces them.
    const holder = async () => (await backend.sql('select user_id from tournament_officials'))[0].user_id;
    // The cohost's vote moves instead of being added: the stranger falls from 3 to 2 and the
    // cohost has 1. The admin's vote then makes it 2 to 2.
    await cast(cohost, otherClubs[0], cohost.id);
    await cast(admin, otherClubs[1], cohost.id);
    expect(await holder()).toBe(stranger.id);
    // The organiser's vote brings the cohost to 3 against 2, which meets the threshold and breaks
    // the tie.
    expect(await cast(organiser, otherClubs[2], cohost.id)).toEqual({
      elected: true,
      leader_votes: 3,
      threshold: 3,
    });
    expect(await holder()).toBe(cohost.id);
  });

  test('accept one prediction per user for a playing team, shown anonymously', async () => {
    // The label defaults to a made-up text that doesn't turn up in any tally below. The tally
    // shows Draw or the team's name instead.
    const guess = (who: Person, p_side: string, p_team: string | null, p_label = 'Made up') =>
      who.client.rpc('cast_match_prediction', { p_event: event, p_side, p_team, p_label });
    await guess(stranger, 'home', lions);
    // The second guess replaces the first, so the total stays at 1 and Lions disappear from the
    // tally.
    expect((await guess(stranger, 'draw', null)).data).toEqual({ total: 1, tally: { Draw: 1 } });
    expect((await guess(owner, 'away', bulls)).data).toEqual({ total: 2, tally: { Draw: 1, Bulls: 1 } });
    // This team exists but plays in another event, so it can't be predicted here.
    const foreign = await backend.insert('sport_teams', { event_id: otherEvent, name: 'Foreign' });
    expect((await guess(owner, 'home', foreign)).error?.message).toContain('invalid input');
    const tally = await backend.guest().rpc('prediction_tally', { p_event: event });
    expect(tally.data).toEqual({ total: 2, tally: { Draw: 1, Bulls: 1 } });
    // Even the organiser of the event reads no single prediction, while a guest gets the totals.
    expect((await organiser.client.from('match_predictions').select('user_id')).data).toEqual([]);
  });
});

test('standings include every scored match and can be rebuilt by managers only', async () => {
  const cup = await backend.insert('events', { author_id: organiser.id, title: 'Table' });
  const teams = Object.fromEntries(
    await Promise.all(
      ['Ants', 'Bees', 'Cats'].map(async (name) => [
        name,
        await backend.insert('sport_teams', { event_id: cup, name }),
      ]),
    ),
  );
  // The first three matches count, including the live one. The last three don't: one is postponed
  // despite its score, one lacks an away score and one has no away team. Bees draw 2-2 and win
  // 3-0, so they have 5 goals for, 2 against and 4 points. If the postponed 9-0 counted, Ants
  // would lead the table.
  for (const [home, away, home_score, away_score, status] of [
    ['Ants', 'Bees', 2, 2, 'live'],
    ['Bees', 'Cats', 3, 0, 'completed'],
    ['Cats', 'Ants', 1, 0, 'completed'],
    ['Ants', 'Cats', 9, 0, 'postponed'],
    ['Ants', 'Cats', 9, null, 'scheduled'],
    ['Ants', null, 1, 0, 'completed'],
  ] as const)
    await backend.insert('sport_matches', {
      event_id: cup,
      home_team_id: teams[home],
      away_team_id: away && teams[away],
      home_score,
      away_score,
      status,
    });
  const recompute = (who: Person) => who.client.rpc('recompute_league_table', { p_event_id: cup });
  expect((await recompute(stranger)).error?.message).toContain('permission denied');
  // Two rebuilds run at the same time. Both must succeed, and the rows read below must look as if
  // there had been one.
  expect((await Promise.all([recompute(organiser), recompute(organiser)])).map(({ data }) => data)).toEqual([
    3, 3,
  ]);
  const { data: table } = await backend
    .guest()
    .from('sport_league_table')
    .select('team_name, p, w, d, l, gf, ga, gd, pts')
    .eq('event_id', cup)
    .order('position');
  // Points come before goal difference: Cats have 3 points and -2, Ants 1 point and -1, and Cats
  // are placed higher.
  expect(table!.map((row) => Object.values(row))).toEqual([
    ['Bees', 2, 1, 1, 0, 5, 2, 3, 4],
    ['Cats', 2, 1, 0, 1, 1, 3, -2, 3],
    ['Ants', 2, 0, 1, 1, 2, 3, -1, 1],
  ]);
  // The rebuild also writes the results to the team rows, which must agree with the table.
  const [bees] = await backend.sql('select won, drawn, lost, points from sport_teams where id = $1', [
    teams.Bees,
  ]);
  expect(bees).toEqual({ won: 1, drawn: 1, lost: 0, points: 4 });
  // Adding an existing team to a group doesn't reset its results.
  const upsertResponse = await organiser.client
    .from('sport_league_table')
    .upsert({ event_id: cup, team_id: teams.Bees, group_id: null }, { onConflict: 'event_id,team_id' });
  // The upsert names just the event, team and group, so the existing row has to keep its 4 points.
  expect(upsertResponse.error).toBeNull();
  expect(
    (await backend.sql('select pts from sport_league_table where team_id = $1', [teams.Bees]))[0].pts,
  ).toBe(4);
});

test('stores retried requests once', async () => {
  const picture = await backend.insert('sport_media', {
    event_id: event,
    uploader_id: organiser.id,
    media_url: 'https://x.za/1.jpg',
  });
  // The second entry names the columns that identify a repeated row. Where it is undefined, the
  // upsert falls back on the primary key of the table.
  const rows: [string, string | undefined, Record<string, unknown>][] = [
    ['event_sport_config', undefined, { event_id: event, format: 'knockout' }],
    [
      'sport_top_performers',
      undefined,
      { event_id: event, category: 'top_scorers', player_name: 'Thabo', value: 2 },
    ],
    ['player_followers', 'player_id,follower_id', { player_id: identity, follower_id: organiser.id }],
    ['event_guest_likes', 'guest_id,user_id', { guest_id: guest, user_id: organiser.id, event_id: event }],
    ['sport_media_likes', 'media_id,user_id', { media_id: picture, user_id: organiser.id }],
    ['sport_event_followers', 'event_id,user_id', { event_id: event, user_id: organiser.id, team_id: lions }],
  ];
  for (const [table, onConflict, row] of rows)
    for (const time of ['first', 'second']) {
      // Sends the identical row again the second time. Selecting its first column works for these
      // different tables and shows that a row came back.
      const { error, data } = await organiser.client
        .from(table)
        .upsert(row, { onConflict })
        .select(Object.keys(row)[0]);
      // Table and attempt are part of the comparison, so a failure tells which request broke.
      expect([table, time, error, data?.length]).toEqual([table, time, null, 1]);
    }
  // The like and the follow were each sent twice, so a counter that reacted to requests and not to
  // stored rows would show 2.
  const countsQuery = `select (select likes_count from sport_media where id = $1) as likes,
    (select follower_count from players where id = $2) as fans`;
  expect(await backend.sql(countsQuery, [picture, identity])).toEqual([{ likes: 1, fans: 1 }]);
});
