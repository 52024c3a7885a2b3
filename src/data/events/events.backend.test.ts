import { addMatchWithTwoUsers, testBackend } from '../../core/backend/testing';
import { newId } from '../../core/text/ids';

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

test('shows awards after they are published', async () => {
  const { AwardManager } = await import('./night/awardManager');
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
  await AwardManager.delete(award.id);
  expect(await world.backend.sql('select id from event_awards')).toEqual([]);
});

test('stores an update once and explains why others are rejected', async () => {
  const { EventUpdates } = await import('./night/eventUpdates');
  const update = {
    id: newId(),
    event_id: event,
    author_id: me.id,
    message: 'Doors at nine',
    update_type: 'delay',
  };
  await EventUpdates.post(update);
  await EventUpdates.post(update);
  expect(await EventUpdates.read(event)).toMatchObject([{ message: 'Doors at nine', update_type: 'delay' }]);
  await as(other);
  const refused = 'This was removed, or you no longer run this event.';
  await expect(EventUpdates.post({ ...update, id: newId(), author_id: other.id })).rejects.toThrow(refused);
  await expect(EventUpdates.delete(update.id)).rejects.toThrow(refused);
  await as(me);
  await EventUpdates.delete(update.id);
  expect(await EventUpdates.read(event)).toEqual([]);
});

test('adds, votes on and removes a requested song', async () => {
  const { PlaylistManager } = await import('./night/playlistManager');
  const song = { id: 's1', platform: 'spotify', title: 'Jerusalema' };
  const [id, second] = [newId(), newId()];
  await PlaylistManager.addTrack(event, me.id, id, song, '  ');
  await PlaylistManager.addTrack(event, me.id, id, song); // as after a lost response
  await expect(PlaylistManager.addTrack(event, me.id, second, song)).rejects.toMatchObject({
    message: 'invalid input: this song is in the list already, vote for it',
  });
  await other.client.rpc('vote_track', { p_track_id: id, p_user_id: other.id });
  expect(await PlaylistManager.vote(id, me.id)).toEqual({ isStored: true, data: 2 });
  const expectedTrack = { id, votes: 2, dedication: null, status: 'requested', username: 'thandi' };
  expect(await PlaylistManager.fetchTracks(event)).toMatchObject([
    { ...expectedTrack, voted: true, is_mine: true },
  ]);
  expect(await PlaylistManager.fetchTracks(event, [second])).toEqual([]);
  await world.app.removeSession();
  expect(await PlaylistManager.fetchTracks(event)).toMatchObject([
    { ...expectedTrack, voted: false, is_mine: false },
  ]);
  await as(other);
  expect(await PlaylistManager.removeTrack(id)).toBe(false);
  await as(me);
  expect(await PlaylistManager.unvote(id, me.id)).toEqual({ isStored: true, data: 1 });
  await PlaylistManager.setTrackStatus(id, 'played');
  await PlaylistManager.addTrack(event, me.id, second, song); // again, after the song was played
  await PlaylistManager.removeTrack(id);
  expect(await PlaylistManager.fetchTracks(event)).toMatchObject([{ id: second }]);
});

test('posts city Echoes with replies and pages', async () => {
  const { PulseFeedManager } = await import('./night/pulseFeedManager');
  const post = await PulseFeedManager.postPulseEcho(me.id, 'Load-shedding party!');
  await PulseFeedManager.postPulseEcho(me.id, 'Second');
  await PulseFeedManager.postReply(me.id, post.id, 'Bring candles');
  expect((await PulseFeedManager.fetchPulseFeed(1, 1)).map(({ body }) => body)).toEqual([post.body]);
  expect(await PulseFeedManager.fetchReplies(post.id)).toMatchObject([
    { body: 'Bring candles', parent_id: post.id, profiles: { username: 'thandi' } },
  ]);
});

test('generates random tickets that are valid once', async () => {
  const { TicketManager } = await import('./door/ticketManager');
  const { data: rsvp } = await other.client
    .from('event_rsvps')
    .insert({ event_id: event, user_id: other.id, status: 'going' })
    .select('id')
    .single();
  await as(other);
  const { token_str } = await TicketManager.reserveTicket(event, other.id, rsvp!.id);
  expect(token_str.length).toBeGreaterThan(20);
  expect(await TicketManager.getMyTickets(other.id)).toMatchObject([{ events: { title: 'Derby' } }]);
  await expect(TicketManager.validateTicket(token_str)).rejects.toBeTruthy();
  await as(me);
  expect(await TicketManager.validateTicket(token_str)).toMatchObject({ used: true });
  await expect(TicketManager.validateTicket(token_str)).rejects.toBeTruthy();
});
