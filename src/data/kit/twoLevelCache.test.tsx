import { storage } from '../../core/store/storage';
import { EventCache, withCache } from './twoLevelCache';

const KEY = '@zuzez_cache:now_playing:e1';

afterEach(() => jest.restoreAllMocks());

test('keeps now playing fresh for one minute, vendors for five', async () => {
  await EventCache.saveNowPlaying('e1', { song: 'Mnike' });
  await EventCache.saveVendors('e1', ['Bunny chow']);
  const later = Date.now() + 61_000;
  jest.spyOn(Date, 'now').mockReturnValue(later);
  expect(await EventCache.getNowPlaying('e1')).toBeNull();
  expect(await EventCache.getNowPlayingStale('e1')).toEqual({ song: 'Mnike' });
  expect(await EventCache.getVendors('e1')).toEqual(['Bunny chow']);
  await EventCache.saveNowPlaying('e1', null);
  expect(await EventCache.getNowPlayingStale('e1')).toBeNull();
});

test('updates the memory cache when the stored copy changes', async () => {
  await storage.setJson(KEY, { data: 'new', ts: Date.now() });
  expect(await EventCache.getNowPlaying('e1')).toBe('new');
  await jest.isolateModulesAsync(async () => {
    const restarted = await import('./twoLevelCache');
    expect(await restarted.EventCache.getNowPlaying('e1')).toBe('new');
  });
  await storage.remove(KEY);
  expect(await EventCache.getNowPlayingStale('e1')).toBeNull();
  await storage.set(KEY, 'no json');
  expect(await EventCache.getNowPlayingStale('e1')).toBeNull();
});

const offline = () => Promise.reject(new Error('offline'));

test.each<[string, string | null, () => Promise<string | null | undefined>, string | null, string[]]>([
  ['a fresh copy, refetched in the background', 'fresh', async () => 'new', 'fresh', ['new']],
  ['a fresh copy, although the fetch fails', 'fresh', offline, 'fresh', []],
  ['the fetched data', null, async () => 'new', 'new', ['new']],
  ['the stale copy if the fetch throws', null, offline, 'old', []],
  ['the stale copy if the read fails', null, async () => undefined, 'old', []],
  ['null if the data was deleted', null, async () => null, null, []],
])('withCache returns %s', async (_, fresh, fetch, expected, saved) => {
  const savedValues: string[] = [];
  const save = async (data: string) => savedValues.push(data);
  expect(
    await withCache(
      async () => fresh,
      async () => 'old',
      fetch,
      save,
    ),
  ).toBe(expected);
  await new Promise((resolve) => setTimeout(resolve));
  expect(savedValues).toEqual(saved);
});
