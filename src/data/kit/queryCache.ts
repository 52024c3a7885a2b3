import { onSignOut } from '../../core/store/userSession';

const DEFAULT_TTL_MS = 5 * 60_000;
const MAX_STALE_MS = 30 * 60_000;
const SWEEP_INTERVAL_MS = 10 * 60_000;

interface Entry {
  value: unknown;
  ts: number;
  ttl: number;
}

const entries = new Map<string, Entry>();
const inFlight = new Map<string, Promise<unknown>>();
const listeners = new Set<(prefix: string) => void>();

function read(key: string, isAlive: (age: number, entry: Entry) => boolean) {
  const entry = entries.get(key);
  if (!entry) return null;
  // The device clock may have been set back.
  if (isAlive(Math.abs(Date.now() - entry.ts), entry)) return entry.value;
  entries.delete(key);
  return null;
}

/**
 * In-memory cache of reads. A key consists of a family and its arguments ("saved:<user id>"), so a prefix
 * invalidates everything that a write affects.
 */
export const QueryCache = {
  set(key: string, value: unknown, ttl = DEFAULT_TTL_MS) {
    entries.set(key, { value, ts: Date.now(), ttl });
  },
  /** Returns the value within its lifetime, else null. Deletes an expired one. */
  get: <T = any>(key: string) => read(key, (age, { ttl }) => age <= ttl) as T | null,
  /** Returns the value even if it has expired, unless it is older than 30 minutes. */
  getStale: <T = any>(key: string) => read(key, (age) => age <= MAX_STALE_MS) as T | null,
  invalidate(prefix: string) {
    for (const key of entries.keys()) if (key.startsWith(prefix)) entries.delete(key);
    for (const key of inFlight.keys()) if (key.startsWith(prefix)) inFlight.delete(key);
    for (const listener of listeners) listener(prefix);
  },
  /** Calls `onInvalidated` whenever the key is invalidated. Returns an unsubscribe function. */
  watch(key: string, onInvalidated: () => void) {
    const listener = (prefix: string) => key.startsWith(prefix) && onInvalidated();
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
  clear() {
    entries.clear();
    inFlight.clear();
  },
  sweep() {
    const now = Date.now();
    for (const [key, { ts }] of entries) if (now - ts > MAX_STALE_MS) entries.delete(key);
  },
};

/** Clears all cached reads. */
export const clearAllCache = () => QueryCache.clear();
onSignOut(clearAllCache);

const sweepTimer: unknown = setInterval(QueryCache.sweep, SWEEP_INTERVAL_MS);
// Node: the timer must not keep the process alive.
(sweepTimer as { unref?: () => void }).unref?.();

const requestTimes = new WeakMap<object, number>();
/** Returns when a shared or cached response was requested. It may be older than other data. */
export const getRequestTime = (response: object) => requestTimes.get(response);

/**
 * Shares one request between simultaneous calls with the same key. Without `isShared`, a new request replaces
 * the running one. `onResult` receives the result, unless the key was invalidated meanwhile.
 */
export function dedupe<T>(
  key: string,
  start: () => Promise<T>,
  onResult?: (result: T) => void,
  isShared = true,
): Promise<T> {
  const running = inFlight.get(key) as Promise<T> | undefined;
  if (running && isShared) return running;
  const isCurrent = () => inFlight.get(key) === request;
  const startedAt = Date.now();
  const request: Promise<T> = start()
    .then((result) => {
      if (typeof result === 'object' && result) requestTimes.set(result, startedAt);
      if (isCurrent()) onResult?.(result);
      return result;
    })
    .finally(() => {
      if (isCurrent()) inFlight.delete(key);
    });
  inFlight.set(key, request);
  return request;
}

/** Returns the cached value, or reads and caches it; undefined if the request fails. */
export async function cachedRead<T>(
  key: string,
  read: () => Promise<T | undefined>,
  ttl?: number,
): Promise<T | undefined> {
  const fresh = QueryCache.get<T>(key);
  if (fresh !== null) return fresh;
  return dedupe(key, read, (value) => {
    if (value !== undefined && value !== null) QueryCache.set(key, value, ttl);
  });
}
