import {
  addMatchWithTwoUsers,
  dropResponses,
  muteConsoleErrors,
  testBackend,
} from '../../core/backend/testing';
import { newId } from '../../core/text/ids';
import { addDays, localDay } from '../../core/time/time';
import type { SportMatch } from './matches';
import { guestName, isGuestsOwnCard } from './talentConfig';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;

let me: Person;
let other: Person;
let event: string;

const as = (person: Person) => world.app.signIn(person);

beforeAll(async () => {
  ({ me, other, event } = await addMatchWithTwoUsers(world.backend));
});
beforeEach(() => as(me));
afterEach(() => jest.restoreAllMocks());

test('tags, follows and rates a player, whom one user can claim', async () => {
  const { TalentEngine } = await import('./talentEngine');
  const id = newId();
  const tag = { id: newId(), eventId: event, playerId: id, role: 'player', category: 'sport' };
  // Simulate a lost first response.
  await TalentEngine.tagGuest({ ...tag, newName: ' Doctor Khumalo ' });
  await TalentEngine.tagGuest({ ...tag, newName: ' Doctor Khumalo ' });
  expect(await TalentEngine.getEventGuests(event)).toMatchObject([
    { id: tag.id, role: 'player', player: { full_name: 'Doctor Khumalo' }, profile: null },
  ]);
  expect((await TalentEngine.searchPlayers('khum'))?.map((player) => player.id)).toEqual([id]);
  expect(await TalentEngine.searchPlayers(' ,( ')).toEqual([]);

  expect(await TalentEngine.toggleFollow(id, me.id, false)).toBe(true);
  expect(await TalentEngine.toggleFollow(id, me.id, false)).toBe(true);
  expect(await TalentEngine.isFollowing(id, me.id)).toBe(true);
  muteConsoleErrors();
  expect(await TalentEngine.toggleFollow(id, other.id, false)).toBe(false);

  const rate = (rating: number | string) =>
    TalentEngine.ratePlayer({ playerId: id, raterId: me.id, rating, note: 'x'.repeat(300) });
  expect([await rate('none'), await rate(12)]).toEqual([true, true]);
  const [rating] = (await TalentEngine.getRecentRatings(id)) ?? [];
  expect(rating).toMatchObject({ rating: 10, note: 'x'.repeat(280), rater: { username: 'thandi' } });
  expect(await TalentEngine.getPlayer(id)).toMatchObject({
    career_rating: 10,
    follower_count: 1,
    current_club: null,
  });
  expect(await TalentEngine.removeNote(rating.id)).toBe(false);

  const details = {
    full_name: 'Theophilus Khumalo',
    known_as: 'Doctor',
    headline: null,
    category: 'sport',
    primary_position: 'Midfield',
    date_of_birth: '1967-06-26',
    nationality: 'RSA',
    region: 'Soweto',
    photo_url: null,
  };
  await as(other);
  expect(await TalentEngine.updateTalent(id, details)).toBe(false);
  expect(await TalentEngine.toggleFollow(id, other.id, false)).toBe(true);
  expect(await TalentEngine.claimPlayer(id, other.id)).toBe(true);
  // Users can't follow their own player card, before or after the claim.
  expect(await TalentEngine.toggleFollow(id, other.id, false)).toBe(false);
  expect(await TalentEngine.getPlayer(id)).toMatchObject({ follower_count: 1 });
  expect(await TalentEngine.updateTalent(id, details)).toBe(true);
  expect(await TalentEngine.getOwnWords(id)).toMatchObject({ date_of_birth: '1967-06-26', region: 'Soweto' });
  expect(await TalentEngine.removeNote(rating.id)).toBe(true);
  await as(me);
  expect(await TalentEngine.claimPlayer(id, me.id)).toBe(false);
  expect(await TalentEngine.getOwnWords(id)).toBeNull();
  expect((await TalentEngine.getPlayerByUser(other.id))?.id).toBe(id);
  expect(await TalentEngine.getCareer(id)).toEqual({ spells: [], seasons: [] });
  // Claiming a card must not change existing tags at the event.
  const [guest] = (await TalentEngine.getEventGuests(event)) ?? [];
  expect(guest).toMatchObject({ user_id: null, profile: null });
  expect([guestName(guest), isGuestsOwnCard(guest)]).toEqual(['Doctor Khumalo', false]);

  expect(await TalentEngine.updateGuest(tag.id, { placement: 1 })).toBe(true);
  expect(await TalentEngine.searchTopPlayers({ metric: 'rating', limit: 1 })).toMatchObject([{ id }]);
  await as(other);
  await expect(
    TalentEngine.tagGuest({ ...tag, id: newId(), playerId: newId(), newName: 'X' }),
  ).rejects.toBeTruthy();
  await as(await world.backend.person('passer_by'));
  expect(await TalentEngine.removeGuest(tag.id)).toBe(false);
  // The card's owner can remove tags that were added for their account.
  await as(me);
  const ownTag = { ...tag, id: newId(), role: 'coach', accountId: other.id };
  await TalentEngine.tagGuest(ownTag);
  await as(other);
  expect(await TalentEngine.removeGuest(tag.id)).toBe(false);
  expect(await TalentEngine.removeGuest(ownTag.id)).toBe(true);
});

test('lists a claimed player card before unclaimed duplicates', async () => {
  const { TalentEngine } = await import('./talentEngine');
  await world.backend.sql(
    `insert into players (full_name, created_by) select 'DJ Lindo', $1 from generate_series(1, 20)`,
    [other.id],
  );
  const act = { full_name: 'DJ Lindo', created_by: me.id, user_id: me.id };
  const card = await world.backend.insert('players', act);
  expect((await TalentEngine.searchPlayers('lindo'))?.[0]).toMatchObject({
    id: card,
    account: { id: me.id, username: 'thandi' },
  });
  await world.backend.sql(`delete from players where full_name = 'DJ Lindo'`);
});

test('lets clubs elect officials and users predict results', async () => {
  const { countRoleVotes, TournamentEngine } = await import('./tournamentEngine');
  const { ClubManager } = await import('./clubManager');
  const club = await ClubManager.create(me.id, { name: 'Orlando' });
  expect(club).toMatchObject({ name: 'Orlando', category: 'sport', country: 'ZA', is_active: true });
  expect(await TournamentEngine.createCompetition({ name: ' ', organizerId: me.id })).toBeNull();
  const league = await TournamentEngine.createCompetition({
    name: 'Soweto League',
    organizerId: me.id,
    seasonName: '2026/27',
  });
  expect(league).toMatchObject({ sport_type: 'general', kind: 'league' });
  expect(await world.backend.sql('select name, is_current from seasons')).toEqual([
    { name: '2026/27', is_current: true },
  ]);
  expect(await TournamentEngine.getMyCompetitions(me.id)).toMatchObject([{ id: league!.id }]);
  expect(await TournamentEngine.getMyTeams(me.id)).toMatchObject([{ id: club.id }]);

  await world.backend.sql('update competitions set vote_threshold = 1');
  const round = await world.backend.insert('events', {
    author_id: me.id,
    title: 'Round 1',
    competition_id: league!.id,
  });
  await world.backend.insert('sport_teams', { event_id: round, name: 'Orlando', club_id: club.id });
  const vote = {
    competitionId: league!.id,
    role: 'log_keeper' as const,
    candidateId: me.id,
    clubId: club.id,
  };
  expect(await TournamentEngine.castRoleVote(vote)).toMatchObject({
    ok: true,
    elected: true,
    leader_votes: 1,
  });
  const votes = (await TournamentEngine.getVotes(league!.id)) ?? [];
  expect(votes).toMatchObject([{ role: 'log_keeper', voter_club_id: club.id, candidate_id: me.id }]);
  expect(countRoleVotes(votes)).toMatchObject([
    { candidate: { username: me.username }, candidate_id: me.id, votes: 1 },
  ]);
  // Large leagues need more than one page.
  await world.backend.sql(
    `with founded as (insert into clubs (name, owner_id) select 'Club ' || n, $1 from generate_series(1, 1000) n returning id)
     insert into tournament_role_votes (competition_id, role, candidate_id, voter_club_id)
     select $2, 'disciplinary', $1, id from founded`,
    [other.id, league!.id],
  );
  expect(await TournamentEngine.getVotes(league!.id)).toHaveLength(1001);
  await world.backend.sql(`delete from clubs where name like 'Club %'`);
  expect(await TournamentEngine.getOfficials(league!.id)).toMatchObject([
    { role: 'log_keeper', user: { username: me.username } },
  ]);
  await as(other);
  expect(await TournamentEngine.castRoleVote(vote)).toMatchObject({
    ok: false,
    error: expect.stringContaining('NOT_TEAM_REP'),
  });

  const guess = { eventId: event, side: 'draw', label: 'Nobody' };
  expect(await TournamentEngine.castPrediction(guess)).toEqual({ ok: true, total: 1, tally: { Draw: 1 } });
  expect(await TournamentEngine.getMyPrediction(event, other.id)).toMatchObject({ predicted_side: 'draw' });
  expect(await TournamentEngine.getPredictionTally(event)).toEqual({ total: 1, tally: { Draw: 1 } });
});

test("doesn't overwrite newer scores from an outdated page", async () => {
  const { MatchManager } = await import('./matches');
  muteConsoleErrors();
  const initialMatch = (await MatchManager.create(event, { status: 'live' })) as SportMatch;
  await MatchManager.updateScore(initialMatch, { home_score: 1 });
  // Same score again: after a lost response, or from another device.
  expect(await MatchManager.updateScore(initialMatch, { home_score: 1 })).toMatchObject({ home_score: 1 });
  const updatedMatch = await MatchManager.updateScore({ ...initialMatch, home_score: 1 }, { home_score: 3 });
  await expect(MatchManager.updateScore(initialMatch, { home_score: 1 })).rejects.toThrow('Somebody else');
  expect(await MatchManager.updateScore(initialMatch, { away_score: 1 })).toMatchObject({
    home_score: updatedMatch.home_score,
    away_score: 1,
  });
  const fresh = (await MatchManager.create(event, {})) as SportMatch;
  await MatchManager.updateScore(fresh, { status: 'live', home_score: 2 });
  expect(await MatchManager.updateScore(fresh, { status: 'live', away_score: 1 })).toMatchObject({
    home_score: 2,
    away_score: 1,
  });
  await as(other);
  await expect(MatchManager.updateScore(updatedMatch, { home_score: 9 })).rejects.toThrow('no longer run');
});

test('adds a member after an accepted invitation and keeps former ones', async () => {
  const { ClubManager } = await import('./clubManager');
  const { MembershipManager } = await import('./membershipManager');
  // Simulate a lost first response.
  const id = newId();
  await ClubManager.create(me.id, { id, name: 'Pirates' });
  await ClubManager.create(me.id, { id, name: 'Pirates 100%', sport_type: 'soccer' });
  expect(await MembershipManager.getRoster(id)).toMatchObject([{ user_id: me.id, role: 'owner' }]);
  expect((await ClubManager.search('100%', 'soccer')).map((club) => club.id)).toEqual([id]);
  expect(await ClubManager.search('100%', 'rugby')).toEqual([]);
  const invitation = await MembershipManager.invite(id, me.id, other.id, 'coach');
  const repeatedInvitation = await MembershipManager.invite(id, me.id, other.id, 'coach', '', invitation.id);
  expect(repeatedInvitation).toEqual(invitation);
  await expect(MembershipManager.invite(id, me.id, other.id)).rejects.toMatchObject({ code: '23505' });

  await as(other);
  await expect(ClubManager.update(id, { name: 'Taken over' })).rejects.toBeTruthy();
  expect(await MembershipManager.getPendingInvitations(other.id)).toMatchObject([
    { clubs: { name: 'Pirates 100%' }, profiles: { username: 'thandi' } },
  ]);
  dropResponses('club_invitations');
  await MembershipManager.respondToInvitation(invitation.id, true);
  await expect(MembershipManager.respondToInvitation(invitation.id, false)).rejects.toBeTruthy();
  expect(await MembershipManager.getPendingInvitations(other.id)).toEqual([]);
  const member = await MembershipManager.isMember(id, other.id);
  expect(member?.role).toBe('coach');
  expect((await MembershipManager.getPlayerClubs(other.id))?.map(({ clubs }) => clubs?.id)).toEqual([id]);

  await as(me);
  expect(await ClubManager.getById(id)).toMatchObject({ members_count: 2, profiles: { username: 'thandi' } });
  // The owner must still see the names of blocked members.
  await world.backend.insert('user_blocks', { blocker_id: me.id, blocked_id: other.id });
  const names = (await MembershipManager.getRoster(id))?.map(({ profiles }) => profiles?.username);
  expect(names).toEqual([other.username, 'thandi']);
  await world.backend.sql('delete from user_blocks');
  // The names of minors who don't follow the owner must be visible too.
  const young = await world.backend.person('sizwe', { birth_date: `${new Date().getFullYear() - 15}-01-01` });
  await world.backend.insert('club_memberships', { club_id: id, user_id: young.id });
  const roster = await MembershipManager.getRoster(id);
  expect(roster?.find(({ user_id }) => user_id === young.id)?.profiles).toMatchObject({ username: 'sizwe' });
  await world.backend.sql('delete from club_memberships where user_id = $1', [young.id]);
  await MembershipManager.remove(member!.id);
  expect(await MembershipManager.getRoster(id)).toHaveLength(1);
  expect(await MembershipManager.getRoster(id, false)).toHaveLength(2);

  // Future events must not hide past ones.
  for (const [title, days] of Object.entries({ first: -14, second: -7, third: 7, cancelled: 14 })) {
    const event_date = addDays(localDay(), days);
    const status = title === 'cancelled' ? title : 'published';
    const event_id = await world.backend.insert('events', { author_id: me.id, title, event_date, status });
    await world.backend.insert('sport_teams', { event_id, name: title, club_id: id });
  }
  const played = await ClubManager.getEventHistory(id);
  expect(played?.map(({ name }) => name)).toEqual(['second', 'first', 'third']);
});
