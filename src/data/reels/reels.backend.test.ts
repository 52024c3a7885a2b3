import { muteConsoleErrors, testBackend, waitUntil } from '../../core/backend/testing';
import { addDays, localDay } from '../../core/time/time';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;

let me: Person;
let other: Person;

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

  test('posts a reel once and rates it by its caption', async () => {
    const { isReelStored, readTaggableEvents, storeReel } = await import('./newReel');
    const maker = await world.backend.person('maker');
    await world.app.signIn(maker);
    const event = (title: string, author: Person, event_date: string) =>
      world.backend.insert('events', { title, author_id: author.id, event_date });
    const event_id = await event('Roof', other, localDay());
    await event('Next month', maker, addDays(localDay(), 30));
    await event('Last week', maker, addDays(localDay(), -7));
    await event('Foreign', other, localDay());
    const deleted = await event('Deleted', maker, localDay());
    await world.backend.sql(`update events set status = 'deleted' where id = $1`, [deleted]);
    await world.backend.insert('event_rsvps', { event_id, user_id: maker.id, status: 'maybe' });
    expect((await readTaggableEvents(maker.id))?.map(({ title }) => title)).toEqual([
      'Roof',
      'Last week',
      'Next month',
    ]);

    const id = crypto.randomUUID();
    expect(await isReelStored(id)).toBe(false);
    const { parseReelMetadata } = await import('./reelMetadata');
    const reel = {
      caption: 'Cocaine and roses',
      media_type: 'video' as const,
      visibility: 'attendees' as const,
      metadata: { ...parseReelMetadata(null), stickers: [{ text: 'Now', y: 0.4, style: 'box' as const }] },
      sound_name: null,
      event_id,
      media_url: maker.file('reel.mp4'),
      thumbnail_url: maker.file('first.jpg'),
    };
    await storeReel(id, maker.id, reel);
    await storeReel(id, maker.id, reel);
    expect(await isReelStored(id)).toBe(true);
    expect(await world.backend.sql('select * from reels where user_id = $1', [maker.id])).toMatchObject([
      { ...reel, id, event_title: 'Roof', min_age: 18, auto_flagged: true },
    ]);
    const { saveReelCaption } = await import('./ownReels');
    for (const [caption, min_age] of [
      ['Roses', 13],
      ['Roses and cocaine', 18],
    ] as const) {
      expect(await saveReelCaption(id, caption)).toBe(true);
      expect(await world.backend.sql('select caption, min_age from reels where id = $1', [id])).toEqual([
        { caption, min_age },
      ]);
    }
    await world.app.signIn(me);
  });

  test("returns visible reels in pages with the viewer's likes and saves", async () => {
    const { ReelsRepository } = await import('./reelsRepository');
    const { ReelsObservers } = await import('../kit/observers');
    const stranger = await world.backend.person('dancer');
    const party = await post(other, 'Best #Party_night', { metadata: { filter: 'sepia' } });
    await post(stranger, 'Steps');
    await post(stranger, 'Secret', { visibility: 'private' });
    await post(me, 'Mine alone', { visibility: 'private' });
    const captions = async (request: object) =>
      (await ReelsRepository.getReelsFeed(request))?.map(({ caption }) => caption);

    expect(await captions({})).toEqual(['Mine alone', 'Steps', 'Best #Party_night']);
    expect(await captions({ tab: 'following' })).toEqual(['Mine alone', 'Steps', 'Best #Party_night']);
    expect(await captions({ hashtag: '#party_' })).toEqual(['Best #Party_night']);
    const [first] = (await ReelsRepository.getReelsFeed({ size: 1 })) ?? [];
    expect(await captions({ after: first, size: 1 })).toEqual(['Steps']);
    await me.client.from('follows').insert({ follower_id: me.id, following_id: other.id });
    expect(await captions({ tab: 'following' })).toEqual(['Best #Party_night']);

    const likeStates: boolean[] = [];
    ReelsObservers.subscribe('reel_liked_changed', ({ isLiked }) => likeStates.push(isLiked));
    const like = { reelId: party, userId: me.id };
    expect(await ReelsRepository.toggleLike({ ...like, isLiked: true })).toBe(true);
    expect(await ReelsRepository.toggleLike({ ...like, isLiked: true })).toBe(true);
    expect(await captions({ tab: 'saved' })).toEqual([]);
    expect(await ReelsRepository.toggleSave({ ...like, isSaved: true })).toBe(true);
    expect(await captions({ tab: 'saved' })).toEqual(['Best #Party_night']);
    expect(await ReelsRepository.getReels([party, crypto.randomUUID()])).toMatchObject([
      {
        id: party,
        like_count: 1,
        _liked: true,
        _saved: true,
        _following: true,
        profiles: { username: 'sipho' },
        metadata: { filter: 'sepia', trim: { start: 0, end: 60 } },
      },
    ]);

    muteConsoleErrors();
    const foreign = { reelId: party, userId: other.id, isLiked: true };
    expect(await ReelsRepository.toggleLike(foreign)).toBe(false);
    expect(likeStates).toEqual([true, true, true, false]);
  });

  test('stores a comment once and hides it after a block', async () => {
    const { ReelComments } = await import('./reelComments');
    const reel = await post(other, 'Talk');
    const comment = { id: crypto.randomUUID(), reel_id: reel, body: 'Sharp' };
    expect(await ReelComments.add(comment)).toMatchObject({ isStored: true });
    expect(await ReelComments.add(comment)).toMatchObject({ isStored: true });
    expect(await ReelComments.like(comment.id, me.id, true)).toBe(true);
    const [storedComment, ...more] = (await ReelComments.read(reel, 50)) ?? [];
    expect([storedComment, more]).toMatchObject([
      { id: comment.id, like_count: 1, is_liked: true, profiles: { username: 'thandi', is_mine: true } },
      [],
    ]);
    await other.client.from('user_blocks').insert({ blocker_id: other.id, blocked_id: me.id });
    muteConsoleErrors();
    expect(await ReelComments.add({ ...comment, id: crypto.randomUUID() })).toMatchObject({
      isStored: false,
    });
    expect(await ReelComments.read(reel, 50)).toEqual([]);
    await other.client.from('user_blocks').delete().eq('blocker_id', other.id);
  });

  test('sends views in batches and skips deleted reels', async () => {
    const { ReelsAnalytics } = await import('./reelsAnalytics');
    const [one, two] = [await post(other, 'One'), await post(other, 'Two')];
    jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
    for (const reel of [one, one, '00000000-0000-4000-8000-000000000000', two, 'mock-1'])
      ReelsAnalytics.queueView(reel, me.id);
    jest.advanceTimersByTime(10_000);
    jest.useRealTimers();
    muteConsoleErrors();
    await waitUntil(
      () => world.backend.sql('select id from reels where view_count = 1 and id = any ($1)', [[one, two]]),
      (rows) => rows.length === 2,
    );
  });
});
