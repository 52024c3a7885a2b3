import { storage } from '../../core/store/storage';
import { OwnPageCache } from './twoLevelCache';
import type { PersistedList } from './usePages';

/** As much as fits on a screen or two. */
const MAX_ROWS = 30;

/** The beginning of a list, kept on this device under a name that holds its person's id. */
export const persistedList = <T>(key: string): PersistedList<T> => ({
  async read() {
    const stored = await storage.getJson<{ data?: T[] }>(key);
    return Array.isArray(stored?.data) ? stored.data : null;
  },
  save: (rows) => void storage.setJson(key, { data: rows.slice(0, MAX_ROWS), ts: Date.now() }),
});

/** The same for a list of the own page, which is forgotten with the person. */
export const persistedOwnList = <T>(key: string): PersistedList<T> => ({
  read: () => OwnPageCache.getStale<T[]>(key),
  save: (rows) => void OwnPageCache.save(key, rows.slice(0, MAX_ROWS)),
});
