import { testBackend, until } from '../../core/backend/testing';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;

let me: Person;
let other: Person;

const hush = () => jest.spyOn(console, 'error').mockImplementation(() => {});

beforeAll(async () => {
  const { backend, app } = world;
  me = await backend.person('thandi');
  other = await backend.person('sipho');
  await app.signIn(me);
});
afterEach(() => jest.restoreAllMocks());

describe('reels', () => {
  const post = async (author: Person, caption: string, values: object = {}) => {
    const { data, error } = await author.client
      .from('reels')
      .insert({ user_id: author.id, caption, media_url: author.file('r.mp4'), ...values })
      .select('id')
      .single();
    expect(error).toBeNull();
    return data!.id as string;
  };

  test('the feed shows what the viewer may see, with own likes, saves and follows, kept up to date', async () => {
    const { ReelsRepository } = await import('./reelsRepository');
    const { ReelsObservers } = await import('../kit/observers');
    const stranger = await world.backend.person('dancer');
    const party = await post(other, 'Best #Party_night', { metadata: JSON.stringify({ filter: 'sepia' }) });
    await post(stranger, 'Steps');
    await post(stranger, 'Secret', { visibility: 'private' });
    await post(me, 'Mine alone', { visibility: 'private' });
    const captions = async (request: object) =>
      (await ReelsRepository.getReelsFeed({ userId: me.id, ...request })).map(({ caption }) => caption);

    expect(await captions({})).toEqual(['Mine alone', 'Steps', 'Best #Party_night']);
    expect(await captions({ tab: 'following' })).toEqual(['Mine alone', 'Steps', 'Best #Party_night']);
    expect(await captions({ hashtag: '#party_' })).toEqual(['Best #Party_night']);
    await me.client.from('follows').insert({ follower_id: me.id, following_id: other.id });
    expect(await captions({ tab: 'following', force: true })).toEqual(['Best #Party_night']);

    const told: boolean[] = [];
    ReelsObservers.subscribe('reel_liked_changed', ({ isLiked }) => told.push(isLiked));
    const like = { reelId: party, userId: me.id };
    expect(await ReelsRepository.toggleLike({ ...like, isLiked: true })).toBe(true);
    expect(await ReelsRepository.toggleLike({ ...like, isLiked: true })).toBe(true);
    expect(await ReelsRepository.toggleSave({ ...like, isSaved: true })).toBe(true);
    const seen = { id: party, like_count: 1, _liked: true, _saved: true, _following: true };
    expect(await ReelsRepository.getReelsFeed({ userId: me.id, tab: 'following' })).toMatchObject([seen]);
    const [stored] = await ReelsRepository.getReelsFeed({ userId: me.id, tab: 'trending' });
    expect(stored).toMatchObject({ ...seen, profiles: { username: 'sipho' }, metadata: { filter: 'sepia' } });
    expect(stored.metadata.trim).toEqual({ start: 0, end: 60 });

    hush();
    const foreign = { reelId: party, userId: other.id, isLiked: true };
    expect(await ReelsRepository.toggleLike(foreign)).toBe(false);
    expect(told).toEqual([true, true, true, false]);
  });

  test('when the whole feed cannot be read, the newest reels come alone', async () => {
    const { ReelsRepository } = await import('./reelsRepository');
    const real = globalThis.fetch;
    jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
      if (String(input).includes('saved_reels')) throw new TypeError('fetch failed');
      return real(input, init);
    });
    const reels = await ReelsRepository.getReelsFeed({ userId: me.id, hashtag: '#party_', force: true });
    expect(reels.map(({ caption }) => caption)).toContain('Steps');
    expect(reels[0]).toMatchObject({ profiles: null, _liked: false, metadata: { filter: 'none' } });
  });

  test('views leave together, each once, and a reel that is gone costs no others', async () => {
    const { ReelsAnalytics } = await import('./reelsAnalytics');
    const [one, two] = [await post(other, 'One'), await post(other, 'Two')];
    jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
    for (const reel of [one, one, '00000000-0000-4000-8000-000000000000', two, 'mock-1'])
      ReelsAnalytics.queueView(reel, me.id);
    jest.advanceTimersByTime(10_000);
    jest.useRealTimers();
    hush();
    await until(
      () => world.backend.sql('select id from reels where view_count = 1 and id = any ($1)', [[one, two]]),
      (rows) => rows.length === 2,
    );
  });
});
