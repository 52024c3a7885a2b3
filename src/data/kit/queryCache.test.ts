/*
 * Exercises the in-memory cache and the sharing of running requests. Each test starts with an
 * empty cache and a fake clock at 0, so ages are exact to the millisecond. Where order matters,
 * promises are settled by hand, which places an invalidation or sign-out between a request and its
 * answer.
 */
import { runSignOutHandlers } from '../../core/store/userSession';
import { cachedReadWithFallback } from './cachedReadWithFallback';
import { cachedRead, clearAllCache, dedupe, QueryCache } from './queryCache';

const MINUTE = 60_000;

beforeEach(() => {
  jest.useFakeTimers({ now: 0 });
  clearAllCache();
});
afterEach(() => jest.useRealTimers());

test('expires entries and keeps stale ones for 30 minutes', () => {
  QueryCache.set('a', 1, MINUTE);
  QueryCache.set('b', 2, MINUTE);
  QueryCache.set('c', 3);
  jest.setSystemTime(MINUTE);
  expect(QueryCache.get('a')).toBe(1);
  jest.setSystemTime(MINUTE + 1);
  // The order matters: `get` deletes the expired entry, after which `getStale` finds nothing
  // either.
  expect(QueryCache.getStale('a')).toBe(1);
  expect(QueryCache.get('a')).toBeNull();
  expect(QueryCache.getStale('a')).toBeNull();
  expect(QueryCache.get('c')).toBe(3);
  jest.setSystemTime(30 * MINUTE);
  // At an age of exactly 30 minutes the sweep still keeps "b", because only older entries are
  // deleted.
  QueryCache.sweep();
  expect(QueryCache.getStale('b')).toBe(2);
  jest.setSystemTime(30 * MINUTE + 1);
  expect(QueryCache.getStale('b')).toBeNull();

  // The device clock was an hour ahead.
  QueryCache.set('d', 4);
  // The clock falls back from 1,800,001 to -1,799,999. The age counts as 3,600,000 ms either way,
  // beyond the default 300,000; a signed age would be negative and pass as fresh.
  jest.setSystemTime(Date.now() - 60 * MINUTE);
  expect(QueryCache.get('d')).toBeNull();
});

test('invalidates all keys with a prefix', () => {
  for (const key of ['feed:featured', 'feed:all:x', 'feeder', 'event:1']) QueryCache.set(key, key);
  QueryCache.invalidate('feed:');
  expect(['feed:featured', 'feed:all:x', 'feeder', 'event:1'].map((key) => QueryCache.get(key))).toEqual([
    null,
    null,
    'feeder',
    'event:1',
  ]);
});

test('shares one request between simultaneous calls, including its failure', async () => {
  let started = 0;
  let fail = (_: Error) => {};
  const start = () => {
    started++;
    return new Promise<number>((_, reject) => {
      fail = reject;
    });
  };
  const both = [dedupe('k', start), dedupe('k', start)];
  fail(new Error('offline'));
  expect((await Promise.allSettled(both)).map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(started).toBe(1);
  // The failed request has left the in-flight map, so this call starts its own.
  expect(await dedupe('k', async () => 7)).toBe(7);
});

test("doesn't share a running request for a profile without caching", async () => {
  const resolvers: ((name: string) => void)[] = [];
  const read = () =>
    new Promise<{ data: string; error: null }>((resolve) =>
      resolvers.push((data) => resolve({ data, error: null })),
    );
  const both = Promise.all([1, 2].map(() => cachedReadWithFallback('', 'profile:thabo', [read], 0)));
  // The later read answers first. The older answer still reaches its caller but must not overwrite
  // the newer one in the cache.
  resolvers[1]?.('PhantomGhost');
  resolvers[0]('thabo');
  expect(await both).toEqual(['thabo', 'PhantomGhost']);
  expect(QueryCache.getStale('profile:thabo')).toBe('PhantomGhost');
});

test('caches results, but neither failures nor invalidated ones', async () => {
  let resolveRead = (_: number | undefined) => {};
  const read = () => new Promise<number | undefined>((resolve) => (resolveRead = resolve));
  const startRead = (value: number | undefined, meanwhile = () => {}) => {
    // `cachedRead` calls `read` before it returns, so `resolveRead` already belongs to this
    // request. On a cache hit it stays the previous, settled one, and the value passed in has no
    // effect.
    const result = cachedRead('saved:me', read);
    meanwhile();
    resolveRead(value);
    return result;
  };
  expect(await startRead(undefined)).toBeUndefined();
  // Invalidating drops the running request from the map: its caller still gets 1, but the next
  // call reads anew.
  expect(await startRead(1, () => QueryCache.invalidate('saved:'))).toBe(1);
  expect(await startRead(2)).toBe(2);
  expect(await startRead(3)).toBe(2);
});

test('clears cached and running reads on sign-out', async () => {
  QueryCache.set('event:1', 'seen by the first');
  let resolveRead = (_: string) => {};
  const pendingRead = cachedRead('event:2', () => new Promise<string>((resolve) => (resolveRead = resolve)));
  runSignOutHandlers();
  resolveRead('seen by the first');
  await pendingRead;
  expect(['event:1', 'event:2'].map((key) => QueryCache.getStale(key))).toEqual([null, null]);
});
