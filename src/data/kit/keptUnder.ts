import { storage } from '../../core/store/storage';
import { OwnPageCache } from './twoLevelCache';
import type { Kept } from './usePages';

/** As much as fits on a screen or two. */
const KEPT = 30;

/** The beginning of a list, kept on this device under a name that holds its person's id. */
export const keptUnder = <T>(key: string): Kept<T> => ({
  async read() {
    const kept = await storage.getJson<{ data?: T[] }>(key);
    return Array.isArray(kept?.data) ? kept.data : null;
  },
  save: (rows) => void storage.setJson(key, { data: rows.slice(0, KEPT), ts: Date.now() }),
});

/** The same for a list of the own page, which is forgotten with the person. */
export const keptOwn = <T>(key: string): Kept<T> => ({
  read: () => OwnPageCache.getStale<T[]>(key),
  save: (rows) => void OwnPageCache.save(key, rows.slice(0, KEPT)),
});
