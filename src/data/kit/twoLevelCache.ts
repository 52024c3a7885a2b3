import { CACHE_PREFIX } from '../../core/store/browserStore';
import { storage } from '../../core/store/storage';

interface CacheEntry {
  data: any;
  ts: number;
}

/** All copies are removed on sign-out by `clearUserData`. */
const KEY_PREFIX = CACHE_PREFIX;
const MINUTE_MS = 60_000;

const memoryCache = new Map<string, CacheEntry>();
let changeCount = 0;

function parseEntry(text: string | null): CacheEntry | null {
  try {
    const entry = text && JSON.parse(text);
    return entry && typeof entry === 'object' && 'ts' in entry ? entry : null;
  } catch {
    return null;
  }
}

// Keep the memory cache in sync with the storage.
storage.watch((key, value) => {
  if (!key.startsWith(KEY_PREFIX)) return;
  changeCount++;
  const entry = parseEntry(value);
  if (entry) memoryCache.set(key, entry);
  else memoryCache.delete(key);
});

async function findEntry(key: string): Promise<CacheEntry | null> {
  const cachedEntry = memoryCache.get(key);
  if (cachedEntry) return cachedEntry;
  const before = changeCount;
  const entry = parseEntry(await storage.get(key));
  if (changeCount !== before) return memoryCache.get(key) ?? null;
  if (entry) memoryCache.set(key, entry);
  return entry;
}

/**
 * Caches one kind of data in memory and on the device, so that it is available offline and after a restart.
 */
function createCache(kind: string, freshMs = 5 * MINUTE_MS) {
  const keyOf = (id: string) => `${KEY_PREFIX}${kind}:${id}`;
  return {
    async save(id: string, data: unknown) {
      await storage.setJson(keyOf(id), { data, ts: Date.now() });
    },
    async get<T = any>(id: string): Promise<T | null> {
      const entry = await findEntry(keyOf(id));
      return entry && Date.now() - entry.ts <= freshMs ? (entry.data ?? null) : null;
    },
    getStale: async <T = any>(id: string): Promise<T | null> => (await findEntry(keyOf(id)))?.data ?? null,
  };
}

const nowPlayingCache = createCache('now_playing', MINUTE_MS);
const setlist = createCache('setlist');
const lineup = createCache('lineup');
const sessions = createCache('sessions');
const vendors = createCache('vendors');

export const EventCache = {
  saveNowPlaying: nowPlayingCache.save,
  getNowPlaying: nowPlayingCache.get,
  getNowPlayingStale: nowPlayingCache.getStale,
  saveSetlist: setlist.save,
  getSetlist: setlist.get,
  getSetlistStale: setlist.getStale,
  saveLineup: lineup.save,
  getLineup: lineup.get,
  getLineupStale: lineup.getStale,
  saveSessions: sessions.save,
  getSessions: sessions.get,
  getSessionsStale: sessions.getStale,
  saveVendors: vendors.save,
  getVendors: vendors.get,
  getVendorsStale: vendors.getStale,
};

const match = createCache('match');
const matchEventCache = createCache('match_events');
const commentaryCache = createCache('commentary');
const leagueTableCache = createCache('league_table');

export const MatchCache = {
  saveMatch: match.save,
  getMatch: match.get,
  getMatchStale: match.getStale,
  saveMatchEvents: matchEventCache.save,
  getMatchEvents: matchEventCache.get,
  getMatchEventsStale: matchEventCache.getStale,
  saveCommentary: commentaryCache.save,
  getCommentary: commentaryCache.get,
  getCommentaryStale: commentaryCache.getStale,
  saveLeagueTable: leagueTableCache.save,
  getLeagueTable: leagueTableCache.get,
  getLeagueTableStale: leagueTableCache.getStale,
};

/** Data of the user's own page, by user ID. */
export const OwnPageCache = createCache('own_page');

/** Conversations by `conversationKey`. */
export const ThreadCache = createCache('thread');

/**
 * Returns a fresh copy at once and updates it in the background. If there is no fresh copy, it fetches, and
 * uses the stale copy only if that fails.
 */
export async function withCache<T>(
  getFresh: () => Promise<T | null>,
  getStale: () => Promise<T | null>,
  fetch: () => Promise<T | null | undefined>,
  save: (data: T) => Promise<unknown>,
): Promise<T | null> {
  const refresh = async () => {
    const data = await fetch();
    if (data) await save(data);
    return data;
  };
  const fresh = await getFresh();
  if (fresh) {
    refresh().catch(() => {});
    return fresh;
  }
  const data = await refresh().catch(() => undefined);
  return data === undefined ? getStale() : data;
}
