import { COPIES } from '../../core/store/browserStore';
import { storage } from '../../core/store/storage';

interface Entry {
  data: any;
  ts: number;
}

/** All of it goes when somebody signs out (`forgetUser`). */
const PREFIX = COPIES;
const MINUTE = 60_000;

const memory = new Map<string, Entry>();
let changes = 0;

function parse(text: string | null): Entry | null {
  try {
    const entry = text && JSON.parse(text);
    return entry && typeof entry === 'object' && 'ts' in entry ? entry : null;
  } catch {
    return null;
  }
}

// Whoever writes a stored copy renews the one in memory too.
storage.watch((key, value) => {
  if (!key.startsWith(PREFIX)) return;
  changes++;
  const entry = parse(value);
  if (entry) memory.set(key, entry);
  else memory.delete(key);
});

async function find(key: string): Promise<Entry | null> {
  const kept = memory.get(key);
  if (kept) return kept;
  const before = changes;
  const entry = parse(await storage.get(key));
  if (changes !== before) return memory.get(key) ?? null;
  if (entry) memory.set(key, entry);
  return entry;
}

/** One kind of data, in memory and on the device: it is there at once, offline and after a restart. */
function kept(kind: string, freshMs = 5 * MINUTE) {
  const keyOf = (id: string) => `${PREFIX}${kind}:${id}`;
  return {
    async save(id: string, data: unknown) {
      await storage.setJson(keyOf(id), { data, ts: Date.now() });
    },
    async get<T = any>(id: string): Promise<T | null> {
      const entry = await find(keyOf(id));
      return entry && Date.now() - entry.ts <= freshMs ? (entry.data ?? null) : null;
    },
    getStale: async <T = any>(id: string): Promise<T | null> => (await find(keyOf(id)))?.data ?? null,
  };
}

const nowPlaying = kept('now_playing', MINUTE);
const setlist = kept('setlist');
const lineup = kept('lineup');
const sessions = kept('sessions');
const vendors = kept('vendors');

export const EventCache = {
  saveNowPlaying: nowPlaying.save,
  getNowPlaying: nowPlaying.get,
  getNowPlayingStale: nowPlaying.getStale,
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

const match = kept('match');
const matchEvents = kept('match_events');
const commentary = kept('commentary');
const leagueTable = kept('league_table');

export const MatchCache = {
  saveMatch: match.save,
  getMatch: match.get,
  getMatchStale: match.getStale,
  saveMatchEvents: matchEvents.save,
  getMatchEvents: matchEvents.get,
  getMatchEventsStale: matchEvents.getStale,
  saveCommentary: commentary.save,
  getCommentary: commentary.get,
  getCommentaryStale: commentary.getStale,
  saveLeagueTable: leagueTable.save,
  getLeagueTable: leagueTable.get,
  getLeagueTableStale: leagueTable.getStale,
};

/** What the own profile page shows, by person. */
export const OwnPageCache = kept('own_page');

/** Conversations by pair. */
export const ThreadCache = kept('thread');

/**
 * Answers the fresh copy at once and renews it behind the scenes; without one it fetches, and only
 * when that fails (it raises or answers undefined) the old copy is good enough.
 */
export async function withCache<T>(
  getFresh: () => Promise<T | null>,
  getStale: () => Promise<T | null>,
  fetch: () => Promise<T | null | undefined>,
  save: (data: T) => Promise<unknown>,
): Promise<T | null> {
  const renew = async () => {
    const data = await fetch();
    if (data) await save(data);
    return data;
  };
  const fresh = await getFresh();
  if (fresh) {
    renew().catch(() => {});
    return fresh;
  }
  const data = await renew().catch(() => undefined);
  return data === undefined ? getStale() : data;
}
