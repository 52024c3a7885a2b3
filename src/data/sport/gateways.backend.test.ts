import { testBackend, until } from '../../core/backend/testing';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;

let me: Person;
let other: Person;
let event: string;

const hush = () => jest.spyOn(console, 'error').mockImplementation(() => {});
const as = (person: Person) => world.app.signIn(person);

beforeAll(async () => {
  me = await world.backend.person('thandi');
  other = await world.backend.person('sipho');
  [{ id: event }] = await world.backend.sql(
    `insert into events (author_id, title, event_date, category) values ($1, 'Derby', current_date, 'soccer') returning id`,
    [me.id],
  );
});
beforeEach(() => as(me));
afterEach(() => jest.restoreAllMocks());

test('talent: made, found, followed, rated once by each, claimed by one, tagged on an event', async () => {
  const { TalentEngine } = await import('./talentEngine');
  expect(await TalentEngine.createPlayer({ full_name: '  ', createdBy: me.id })).toBeNull();
  const player = await TalentEngine.createPlayer({ full_name: ' Doctor Khumalo ', createdBy: me.id });
  const id = player!.id;
  expect(player).toMatchObject({ full_name: 'Doctor Khumalo', metrics: {}, user_id: null });
  expect((await TalentEngine.searchPlayers('khum')).map((found) => found.id)).toEqual([id]);
  expect(await TalentEngine.searchPlayers(' ,( ')).toEqual([]);

  expect(await TalentEngine.toggleFollow(id, me.id, false)).toBe(true);
  expect(await TalentEngine.toggleFollow(id, me.id, false)).toBe(true);
  expect(await TalentEngine.isFollowing(id, me.id)).toBe(true);
  hush();
  expect(await TalentEngine.toggleFollow(id, other.id, false)).toBe(false);

  const rate = (rating: number | string) =>
    TalentEngine.ratePlayer({ playerId: id, raterId: me.id, rating, note: 'x'.repeat(300) });
  expect([await rate('none'), await rate(12)]).toEqual([true, true]);
  expect(await TalentEngine.getRecentRatings(id)).toMatchObject([
    { rating: 10, note: 'x'.repeat(280), rater: { username: 'thandi' } },
  ]);
  expect(await TalentEngine.getPlayer(id)).toMatchObject({
    career_rating: 10,
    follower_count: 1,
    current_club: null,
  });

  await as(other);
  expect(await TalentEngine.claimPlayer(id, other.id)).toBe(true);
  await as(me);
  expect(await TalentEngine.claimPlayer(id, me.id)).toBe(false);
  expect(await TalentEngine.updateTalent(id, { headline: 'Mine' })).toBe(false);
  expect((await TalentEngine.getPlayerByUser(other.id))?.id).toBe(id);
  expect(await TalentEngine.getCareer(id)).toEqual({ spells: [], seasons: [] });

  const guest = { id, full_name: 'Doctor Khumalo', user_id: other.id };
  const added = await TalentEngine.addGuest({ eventId: event, guest, addedBy: me.id });
  expect(added).toMatchObject({ player: { id }, profile: { username: 'sipho' }, role: 'player' });
  const dj = {
    eventId: event,
    guest: { full_name: 'DJ Tira' },
    category: 'music',
    role: 'dj',
    addedBy: me.id,
  };
  expect(await TalentEngine.addGuest(dj)).toMatchObject({ player: { category: 'music' } });
  const nickname = { eventId: event, guest: { known_as: 'Zakes' }, addedBy: me.id };
  expect(await TalentEngine.addGuest(nickname)).toMatchObject({ player_id: null, guest_name: 'Zakes' });
  expect(await TalentEngine.updateGuest(added!.id, { placement: 1 })).toBe(true);
  expect((await TalentEngine.getEventGuests(event))?.map(({ placement }) => placement)).toEqual([
    1,
    null,
    null,
  ]);
  expect(await TalentEngine.searchTopPlayers({ metric: 'rating', limit: 1 })).toMatchObject([{ id }]);

  await as(other);
  expect(await TalentEngine.addGuest({ ...dj, addedBy: other.id })).toBeNull();
  expect(await TalentEngine.removeGuest(added!.id)).toBe(false);
});

test('tournaments: clubs elect officials, fans guess', async () => {
  const { TournamentEngine } = await import('./tournamentEngine');
  const club = await TournamentEngine.createClub({ name: ' Orlando ', ownerId: me.id });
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
  expect(await TournamentEngine.getMyTeams(me.id)).toMatchObject([{ id: club!.id }]);

  await world.backend.sql('update competitions set vote_threshold = 1');
  const vote = {
    competitionId: league!.id,
    role: 'log_keeper' as const,
    candidateId: other.id,
    clubId: club!.id,
  };
  expect(await TournamentEngine.castRoleVote(vote)).toMatchObject({
    ok: true,
    elected: true,
    leader_votes: 1,
  });
  expect(await TournamentEngine.getRoleStandings(league!.id, 'log_keeper')).toMatchObject([
    { candidate: { username: 'sipho' }, candidate_id: other.id, votes: 1 },
  ]);
  expect(await TournamentEngine.getMyVote(league!.id, 'log_keeper', club!.id)).toBe(other.id);
  expect(await TournamentEngine.getOfficials(league!.id)).toMatchObject([
    { role: 'log_keeper', user: { username: 'sipho' } },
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

test('clubs: an accepted invitation makes a member, a second answer is refused, who leaves stays in the history', async () => {
  const { ClubManager } = await import('./clubManager');
  const { MembershipManager } = await import('./membershipManager');
  const { id } = await ClubManager.create(me.id, { name: 'Pirates 100%', sport_type: 'soccer' });
  expect((await ClubManager.search('100%', 'soccer')).map((club) => club.id)).toEqual([id]);
  expect(await ClubManager.search('100%', 'rugby')).toEqual([]);
  const invitation = await MembershipManager.invite(id, me.id, other.id, 'coach');
  await expect(MembershipManager.invite(id, me.id, other.id)).rejects.toMatchObject({ code: '23505' });

  await as(other);
  await expect(ClubManager.update(id, { name: 'Taken over' })).rejects.toBeTruthy();
  expect(await MembershipManager.getPendingInvitations(other.id)).toMatchObject([
    { clubs: { name: 'Pirates 100%' }, profiles: { username: 'thandi' } },
  ]);
  await MembershipManager.respondToInvitation(invitation.id, true);
  await expect(MembershipManager.respondToInvitation(invitation.id, false)).rejects.toBeTruthy();
  expect(await MembershipManager.getPendingInvitations(other.id)).toEqual([]);
  const member = await MembershipManager.isMember(id, other.id);
  expect(member?.role).toBe('coach');
  expect((await MembershipManager.getPlayerClubs(other.id)).map(({ clubs }) => clubs?.id)).toEqual([id]);

  await as(me);
  expect(await ClubManager.getById(id)).toMatchObject({ members_count: 2, profiles: { username: 'thandi' } });
  await MembershipManager.remove(member!.id);
  expect(await MembershipManager.getRoster(id)).toHaveLength(1);
  expect(await MembershipManager.getRoster(id, false)).toHaveLength(2);
});

test('awards are seen once they are published', async () => {
  const { AwardManager } = await import('../events/awardManager');
  const fields = { award_label: 'Top Goal Scorer', recipient_user_id: other.id };
  const award = await AwardManager.create(event, fields, me.id);
  expect(await AwardManager.listForEvent(event)).toEqual([]);
  expect(await AwardManager.listForEvent(event, false)).toMatchObject([{ profiles: { username: 'sipho' } }]);
  await as(other);
  await expect(AwardManager.publish(award.id)).rejects.toBeTruthy();
  await as(me);
  await AwardManager.publish(award.id);
  expect(await AwardManager.listForUser(other.id)).toMatchObject([{ events: { title: 'Derby' } }]);
  await AwardManager.delete(award.id);
  await expect(AwardManager.delete(award.id)).rejects.toBeTruthy();
});

test('gifts: coins go once, diamonds arrive, and refusals say why', async () => {
  const { MonetizationService } = await import('../economy/monetizationService');
  await as(other);
  const [gift] = await MonetizationService.getActiveGifts();
  const send = () => MonetizationService.sendGift(other.id, me.id, event, gift.id);
  expect(await send()).toEqual({ success: false, error: 'Insufficient coins in your wallet.' });
  expect(await MonetizationService.sendGift(other.id, me.id, null, gift.id)).toEqual({
    success: false,
    error: 'Missing parameters.',
  });
  await world.backend.sql('insert into coin_ledger (user_id, amount) values ($1, $2)', [
    other.id,
    gift.coin_cost,
  ]);
  expect(await send()).toMatchObject({ success: true, coins_left: 0 });
  expect(await MonetizationService.getCoinBalance(other.id)).toBe(0);
  await as(me);
  expect(await MonetizationService.getDiamondBalance(me.id)).toBe(gift.coin_cost / 2);
  expect(await MonetizationService.requestCashout(me.id, -5)).toEqual({
    success: false,
    error: 'Invalid diamond amount.',
  });
  expect(await MonetizationService.requestCashout(me.id, 100)).toEqual({
    success: false,
    error: 'Insufficient diamonds balance.',
  });
  await world.backend.sql('insert into diamond_ledger (user_id, amount) values ($1, 100)', [me.id]);
  expect(await MonetizationService.requestCashout(me.id, 100)).toMatchObject({
    success: true,
    fiatAmount: 18,
  });
  expect(await MonetizationService.getCashoutHistory(me.id)).toMatchObject([{ status: 'pending' }]);
});

test('a song list: asked for, voted on, live for everybody, taken back by who asked', async () => {
  const { PlaylistManager } = await import('../events/playlistManager');
  const { id } = await PlaylistManager.getOrCreate(event, me.id);
  const changed = jest.fn();
  const end = PlaylistManager.subscribe(id, changed);
  await world.app.listening();
  const song = { id: 's1', platform: 'spotify', title: 'Jerusalema' };
  const track = await PlaylistManager.addTrack(id, me.id, song, '  ');
  expect(track).toMatchObject({ votes: 0, dedication: null, status: 'requested' });
  await other.client.rpc('vote_track', { p_track_id: track.id, p_user_id: other.id });
  await until(() => changed.mock.calls.length);
  end();
  expect(await PlaylistManager.vote(track.id, me.id)).toBe(2);
  expect(await PlaylistManager.fetchUserVotes(id, me.id)).toEqual(new Set([track.id]));
  expect(await PlaylistManager.unvote(track.id, me.id)).toBe(1);
  expect(await PlaylistManager.fetchTracks(id)).toMatchObject([{ profiles: { username: 'thandi' } }]);
  await PlaylistManager.setTrackStatus(track.id, 'played');
  await expect(PlaylistManager.removeTrack(track.id, other.id)).rejects.toBeTruthy();
  await PlaylistManager.removeTrack(track.id, me.id);
  expect(await PlaylistManager.fetchTracks(id)).toEqual([]);
});

test('the city talks: posts, replies and pages', async () => {
  const { PulseFeedManager } = await import('../events/pulseFeedManager');
  const post = await PulseFeedManager.postPulseEcho(me.id, 'Load-shedding party!');
  await PulseFeedManager.postPulseEcho(me.id, 'Second');
  await PulseFeedManager.postReply(me.id, post.id, 'Bring candles');
  expect((await PulseFeedManager.fetchPulseFeed(1, 1)).map(({ body }) => body)).toEqual([post.body]);
  expect(await PulseFeedManager.fetchReplies(post.id)).toMatchObject([
    { body: 'Bring candles', parent_id: post.id, profiles: { username: 'thandi' } },
  ]);
});

test('tickets cannot be guessed and count once', async () => {
  const { TicketManager } = await import('../events/ticketManager');
  const { data: answer } = await other.client
    .from('event_rsvps')
    .insert({ event_id: event, user_id: other.id, status: 'going' })
    .select('id')
    .single();
  await as(other);
  const { token_str } = await TicketManager.reserveTicket(event, other.id, answer!.id);
  expect(token_str.length).toBeGreaterThan(20);
  expect(await TicketManager.getMyTickets(other.id)).toMatchObject([{ events: { title: 'Derby' } }]);
  await expect(TicketManager.validateTicket(token_str)).rejects.toBeTruthy();
  await as(me);
  expect(await TicketManager.validateTicket(token_str)).toMatchObject({ used: true });
  await expect(TicketManager.validateTicket(token_str)).rejects.toBeTruthy();
});

test('activity: the own inbox, live, and what followed people do', async () => {
  const { ActivityFeedManager } = await import('../people/activityFeedManager');
  expect(await ActivityFeedManager.fetchActivity(me.id)).toEqual({ liveNow: [], activity: [] });
  const heard = jest.fn();
  const end = ActivityFeedManager.subscribe(me.id, heard);
  await world.app.listening();
  await other.client.from('event_vibes').insert({ event_id: event, user_id: other.id });
  await until(() => heard.mock.calls.length);
  end();
  const [newest, ...older] = await ActivityFeedManager.fetch(me.id);
  expect(newest).toMatchObject({ action_type: 'vibe_sent', actor_username: 'sipho', read: false });
  expect(await ActivityFeedManager.fetch(me.id, { afterId: newest.id })).toEqual(older);
  expect(await ActivityFeedManager.unreadCount(me.id)).toBe(older.length + 1);
  await ActivityFeedManager.markAllRead(me.id);
  expect(await ActivityFeedManager.unreadCount(me.id)).toBe(0);

  await me.client.from('follows').insert({ follower_id: me.id, following_id: other.id });
  await other.client.from('profiles').update({ is_online: true }).eq('id', other.id);
  await other.client.from('live_checkins').insert({ event_id: event, user_id: other.id });
  const { liveNow, activity } = await ActivityFeedManager.fetchActivity(me.id);
  expect(liveNow).toMatchObject([{ actor: { username: 'sipho' }, event: { title: 'Derby' } }]);
  expect(activity.map(({ type }) => type).sort()).toEqual(['checkin', 'rsvp', 'vibe']);
});

test('business: campaigns, their figures, partners; and statistics for screens', async () => {
  const { CampaignManager } = await import('../business/campaignManager');
  const { EcosystemManager } = await import('../business/ecosystemManager');
  const { AnalyticsManager } = await import('../business/analyticsManager');
  const [mine, theirs] = await Promise.all(
    [me, other].map(async ({ id }) => {
      const [row] = await world.backend.sql(
        `insert into business_profiles (id, user_id, business_name) values ($1, $2, 'Shop') returning id`,
        [`shop-${id}`, id],
      );
      return row.id as string;
    }),
  );
  const [{ id: campaign }] = await world.backend.sql(
    `insert into ad_campaigns (business_id, name) values ($1, 'Summer') returning id`,
    [mine],
  );
  expect(await CampaignManager.updateStatus(campaign, 'active')).toBe(true);
  await world.backend
    .guest()
    .from('campaign_analytics')
    .insert({ campaign_id: campaign, event_type: 'click' });
  expect(await CampaignManager.getPerformance(mine)).toMatchObject([{ event_type: 'click' }]);
  expect(await CampaignManager.fetchForBusiness(mine)).toMatchObject([{ status: 'active', clicks: 1 }]);
  expect(await EcosystemManager.requestPartnership(mine, theirs, 'ecosystem')).toBe(true);
  expect(await EcosystemManager.fetchPartners(mine)).toMatchObject([{ status: 'pending', partner: null }]);
  await world.backend.sql(`update business_partnerships set status = 'active'`);
  expect(await EcosystemManager.fetchPartners(mine)).toMatchObject([
    { status: 'active', partner: { business_name: 'Shop' } },
  ]);
  hush();
  expect(await EcosystemManager.requestPartnership(theirs, mine)).toBe(false);

  expect(await AnalyticsManager.getEventStats(event)).toMatchObject({
    vibes: 1,
    going: 1,
    conversionRate: 100,
  });
  expect(await AnalyticsManager.getProfileStats(me.id)).toMatchObject({ yolvCount: 1, followerCount: 0 });
  expect(await AnalyticsManager.getProviderStats(me.id)).toMatchObject({
    totalBookings: 0,
    avgRating: '0.0',
  });
  expect((await AnalyticsManager.getWeeklyActivity(me.id)).reduce((a, b) => a + b)).toBe(1);
});
