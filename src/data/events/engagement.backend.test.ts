import type { WriteResult } from '../../core/backend/requests';
import { dropResponses, testBackend, waitUntil } from '../../core/backend/testing';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;
let me: Person;
let host: Person;

async function post(title: string, values: Record<string, unknown> = {}): Promise<string> {
  const row: Record<string, unknown> = { author_id: host.id, title, event_date: '2099-03-07', ...values };
  const columns = Object.keys(row);
  const [{ id }] = await world.backend.sql(
    `insert into events (${columns}) values (${columns.map((_, index) => `$${index + 1}`)}) returning id`,
    Object.values(row),
  );
  return id;
}

const notices = (to: Person) =>
  world.backend.sql(
    'select type, title, body, event_id, actor_id from notifications where recipient_id = $1 order by created_at',
    [to.id],
  );
const countsOf = async (eventId: string) =>
  (
    await world.backend.sql('select vibe_count, going, touchdown_count from events where id = $1', [eventId])
  )[0];

// Expected rejections would clutter the test output.
beforeEach(() => jest.spyOn(console, 'error').mockImplementation(() => {}));

beforeAll(async () => {
  me = await world.backend.person('thandi');
  host = await world.backend.person('dj_sipho');
  await world.app.signIn(me);
});
afterEach(() => world.backend.sql('delete from notifications'));

test('counts a vibe, notifies the host and removes it again', async () => {
  const { VibeManager } = await import('./night/vibeManager');
  const { FeedManager } = await import('./feeds/feedManager');
  const id = await post('Amapiano night');
  const other = await post('Gqom night');
  expect((await FeedManager.fetchSingle(id))?.vibe_count).toBe(0);
  expect(await VibeManager.getUserVibes([id, other], me.id)).toEqual(new Set());

  expect(await Promise.all([VibeManager.sendVibe(id, me.id), VibeManager.sendVibe(id, me.id)])).toEqual([
    true,
    true,
  ]);
  expect((await FeedManager.fetchSingle(id))?.vibe_count).toBe(1);
  expect(await VibeManager.getUserVibes([other, id], me.id)).toEqual(new Set([id]));
  expect(
    await waitUntil(
      () => notices(host),
      (rows) => rows.length,
    ),
  ).toEqual([
    {
      type: 'vibe',
      title: 'New Voru on your Yolv 🔥',
      body: 'Someone Vibed "Amapiano night"',
      event_id: id,
      actor_id: me.id,
    },
  ]);
  await waitUntil(async () => (await world.backend.sql('select from wallet_transactions')).length);

  expect(await VibeManager.removeVibe(id, me.id)).toBe(true);
  expect(await VibeManager.getUserVibes([id], me.id)).toEqual(new Set());
  expect((await countsOf(id)).vibe_count).toBe(0);
});

test('stores quick taps in order', async () => {
  const { VibeManager } = await import('./night/vibeManager');
  const id = await post('Quick taps');
  const taps = [
    VibeManager.sendVibe(id, me.id),
    VibeManager.removeVibe(id, me.id),
    VibeManager.sendVibe(id, me.id),
  ];
  expect(await Promise.all(taps)).toEqual([true, true, true]);
  expect((await countsOf(id)).vibe_count).toBe(1);
});

test('rejects vibes and RSVPs of hosts for their own event', async () => {
  const { VibeManager } = await import('./night/vibeManager');
  const { RSVPManager } = await import('./rsvpManager');
  const id = await post('My own', { author_id: me.id });
  expect(await VibeManager.sendVibe(id, me.id)).toBe('self');
  await expect(RSVPManager.upsert(id, me.id, 'going')).rejects.toThrow(
    'Organisers cannot RSVP to their own events.',
  );
  expect(await countsOf(id)).toMatchObject({ vibe_count: 0, going: 0 });
});

test('stores an RSVP although reading the event hangs', async () => {
  const { RSVPManager } = await import('./rsvpManager');
  const id = await post('Whose party');
  const { fetch } = globalThis;
  const fetchMock = jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation((address, request) =>
      `${address}`.includes('/events?select=author_id') ? new Promise(() => {}) : fetch(address, request),
    );
  expect(await RSVPManager.upsert(id, me.id, 'going')).toBe(true);
  fetchMock.mockRestore();
}, 10_000);

test('stores one RSVP per user within the capacity', async () => {
  const { RSVPManager } = await import('./rsvpManager');
  const { CapacityManager } = await import('./door/capacityManager');
  const id = await post('Small room', { capacity: 1 });
  expect(await RSVPManager.upsert(id, me.id, 'maybe')).toBe(true);
  expect(await RSVPManager.getEventRSVPs(id)).toMatchObject([
    { status: 'maybe', profiles: { username: 'thandi' } },
  ]);
  expect(await RSVPManager.upsert(id, me.id, 'going')).toBe(true);
  expect(await RSVPManager.getUserStatus(id, me.id)).toBe('going');
  expect(await RSVPManager.getEventRSVPs(id)).toMatchObject([{ status: 'going' }]);
  expect(await RSVPManager.getGoingCount(id)).toBe(1);
  expect(await CapacityManager.getStatus(id)).toEqual({
    hasLimit: true,
    isSoldOut: true,
    spotsLeft: 0,
    capacity: 1,
  });
  // Notifications of earlier events may arrive late.
  const told = await waitUntil(
    async () => (await notices(host)).filter(({ event_id }) => event_id === id),
    (rows) => rows.length,
  );
  expect(told).toMatchObject([{ type: 'rsvp', body: 'Someone locked in to "Small room"', event_id: id }]);

  const lateUser = await world.backend.person('late');
  await world.app.signIn(lateUser);
  await expect(RSVPManager.upsert(id, lateUser.id, 'going')).rejects.toThrow('This event is full.');
  await world.app.signIn(me);
  expect(await RSVPManager.remove(id, me.id)).toBe(true);
  expect(await RSVPManager.getUserStatus(id, me.id)).toBeNull();
  expect((await countsOf(id)).going).toBe(0);
});

test('toggle returns whether the event is saved', async () => {
  const { BookmarkManager } = await import('./bookmarkManager');
  const id = await post('Keep me');
  expect(await BookmarkManager.getUserSaved(me.id)).toEqual(new Set());
  expect(await BookmarkManager.toggle(id, me.id, false)).toBe(true);
  expect(await BookmarkManager.toggle(id, me.id, false)).toBe(true);
  expect(await BookmarkManager.getUserSaved(me.id)).toEqual(new Set([id]));
  expect(await BookmarkManager.toggle('00000000-0000-4000-8000-000000000000', me.id, false)).toBe(false);
  expect(await BookmarkManager.toggle(id, me.id, true)).toBe(false);
  expect(await BookmarkManager.getUserSaved(me.id)).toEqual(new Set());
});

test('follows once, notifies the user and finds mutual followers', async () => {
  const { UserManager } = await import('../people/userManager');
  expect(await UserManager.getFollowedIds(me.id)).toEqual([]);
  const twice = [UserManager.follow(me.id, host.id), UserManager.follow(me.id, host.id)];
  expect(await Promise.all(twice)).toEqual([true, true]);
  expect(await UserManager.isFollowing(me.id, host.id)).toBe(true);
  expect(await UserManager.getFollowedIds(me.id)).toEqual([host.id]);
  expect(await UserManager.getFollowerCount(host.id)).toBe(1);
  expect(
    await waitUntil(
      () => notices(host),
      (rows) => rows.length,
    ),
  ).toMatchObject([{ type: 'follow', title: 'Someone locked in to your Zuzez', actor_id: me.id }]);
  expect(await UserManager.getMutuals(me.id)).toEqual([]);
  await host.client.from('follows').insert({ follower_id: host.id, following_id: me.id });
  expect(await UserManager.getMutuals(me.id)).toEqual([host.id]);
  await expect(UserManager.follow(host.id, me.id)).rejects.toThrow(
    'Could not save follow — please try again.',
  );
  expect(await UserManager.unfollow(me.id, host.id)).toBe(true);
  expect(await UserManager.getFollowedIds(me.id)).toEqual([]);
});

test('returns the location only for the own profile', async () => {
  const { UserManager } = await import('../people/userManager');
  await world.backend.sql('update profiles set lat = -26.2, lon = 28 where id = any ($1)', [
    [me.id, host.id],
  ]);
  expect(await UserManager.getProfile(me.id)).toMatchObject({ username: 'thandi', lat: -26.2, lon: 28 });
  expect(await UserManager.getProfile(host.id)).not.toHaveProperty('lat');

  const saved = await UserManager.updateProfile(me.id, {
    bio: 'Hi <b>all</b>',
    surname: 'Dube',
    vibe_score: 9999,
  });
  expect(saved).toMatchObject({ id: me.id, surname: 'Dube', username: 'thandi' });
  expect(saved).not.toHaveProperty('vibe_score');
  expect((await UserManager.getProfile(me.id))?.vibe_score).toBeLessThan(9999);
  expect((await UserManager.getProfile(me.id))?.bio).toBe(saved?.bio);
  expect(await UserManager.updateProfile(me.id, { username: 'dj_sipho' })).toBeNull();
  expect(await UserManager.updateProfile(host.id, { bio: 'not mine' })).toBeNull();

  await world.backend.sql('delete from profiles where id = $1', [me.id]);
  await UserManager.ensureProfile(me.id);
  const [row] = await world.backend.sql('select username from profiles where id = $1', [me.id]);
  expect(row.username).toBe(`raroz_${me.id.slice(0, 8)}`);
  await UserManager.ensureProfile(me.id);
});

test('explains why an Echo or request is rejected', async () => {
  const [{ Echoes }, { RequestBoard }] = await Promise.all([
    import('./night/echoes'),
    import('./night/requestBoard'),
  ]);
  const eventAndUser = { event_id: await post('Cocktails', { age_restriction: 18 }), user_id: me.id };
  const responses = await Promise.all([
    Echoes.post({ id: crypto.randomUUID(), ...eventAndUser, body: 'Cheers', parent_id: null }),
    RequestBoard.add({ id: crypto.randomUUID(), ...eventAndUser, content: 'More ice' }),
  ]);
  const reason = 'This Yolv is 18+. Add your birthday on your profile first.';
  expect(responses).toMatchObject(Array(2).fill({ isStored: false, reason }));
});

test('stores an Echo once when the response is lost', async () => {
  const { Echoes } = await import('./night/echoes');
  const event_id = await post('Tunnel');
  const send = globalThis.fetch;
  const fetchMock = jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async (input, init) => {
    await send(input, init);
    throw new TypeError('fetch failed');
  });
  const echo = { id: crypto.randomUUID(), event_id, user_id: me.id, body: 'Here', parent_id: null };
  expect(await Echoes.post(echo)).toMatchObject({ isStored: true });
  fetchMock.mockRestore();
  expect(await world.backend.sql('select from echoes where event_id = $1', [event_id])).toHaveLength(1);
});

test('reports a reaction as stored when all responses are lost', async () => {
  const { ReactionManager: EventReactions } = await import('./reactionManager');
  const id = await post('Lost in the crowd');
  dropResponses('upsert_event_reaction', 3);
  expect(await EventReactions.set(id, me.id, 'fire')).toBe(true);
  dropResponses('remove_event_reaction', 3);
  expect(await EventReactions.set(id, me.id, null)).toBe(true);
  await EventReactions.add(id, me.id, 'gem');
  dropResponses('remove_event_reaction', 3);
  expect(await EventReactions.remove(id, me.id, 'gem')).toEqual({ isStored: true, data: 0 });
  expect(await world.backend.sql('select from event_reactions where event_id = $1', [id])).toEqual([]);
});

test('explains the missing birthday for every action at an 18+ event', async () => {
  const { CrowdVotes } = await import('./night/crowdVotes');
  const { GalleryManager } = await import('./galleryManager');
  const { Waitlist } = await import('./door/eventSeats');
  const { Carpools } = await import('./night/carpools');
  const { Moments } = await import('./night/moments');
  const { Polls } = await import('./night/polls');
  const { newId } = await import('../../core/text/ids');
  const event_id = await post('Night of grown-ups', { age_restriction: 18 });
  const driver_id = host.id;
  const carpool_id = await world.backend.insert('event_carpools', {
    event_id,
    driver_id,
    seats_available: 2,
    departure_area: 'X',
  });
  const poll = { event_id, question: 'One more?', options: ['Yes', 'No'] };
  const poll_id = await world.backend.insert('event_polls', { ...poll, options: '["Yes","No"]' });
  const id = newId();
  const url = me.file('a.jpg');
  const actions = [
    Carpools.offer({ id, event_id, driver_id: me.id, seats_available: 2, departure_area: 'Sandton' }),
    Carpools.request({ id, carpool_id, rider_id: me.id, event_id }),
    Moments.post({ id, event_id, media_url: url, media_type: 'image', caption: null }),
    GalleryManager.add({ id, event_id, user_id: me.id, url, media_type: 'image' }),
    Polls.askOnProgramme({ id, ...poll }, me.id, null),
    Polls.choose(poll_id, me.id, 'Yes'),
    CrowdVotes.vote(event_id, me.id, 2),
    Waitlist.join(event_id, me.id, ''),
  ];
  expect((await Promise.all<WriteResult<unknown>>(actions)).map(({ reason }) => reason)).toEqual(
    actions.map(() => 'This Yolv is 18+. Add your birthday on your profile first.'),
  );
});

test('starts the photo strip with the top photos of the gallery', async () => {
  const { GalleryManager } = await import('./galleryManager');
  const event_id = await post('Photographed', {});
  for (let like_count = 0; like_count < 7; like_count++)
    await world.backend.insert('event_gallery', {
      event_id,
      user_id: me.id,
      url: me.file(`${like_count}.jpg`),
      like_count,
      stands_last: like_count === 6,
    });
  const [top, all] = [await GalleryManager.fetchTop(event_id), await GalleryManager.fetchAll(event_id)];
  const names = (rows?: { url: string }[]) => rows?.map(({ url }) => url.match(/(\d)\.jpg/)?.[1]).join('');
  expect([top?.count, names(top?.items), names(all)]).toEqual([7, '54321', '5432106']);
});

test('keeps the details of a report after failed attempts', async () => {
  const { ReportManager } = await import('../people/reportManager');
  const real = globalThis.fetch;
  let left = 2;
  globalThis.fetch = async (...request) => {
    if (left-- > 0) throw new TypeError('Network request failed');
    return real(...request);
  };
  const report = { targetId: host.id, targetType: 'user', reason: 'Safety concern' } as const;
  expect(await ReportManager.submit(me.id, { ...report, details: 'He follows me home' })).toMatchObject({
    isStored: true,
  });
  globalThis.fetch = real;
  expect(await world.backend.sql('select details from reports')).toEqual([{ details: 'He follows me home' }]);
});
