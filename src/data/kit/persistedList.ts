import { storage } from '../../core/store/storage';
import { OwnPageCache } from './twoLevelCache';
import type { PersistedList } from './usePages';

/** About two screens of rows. */
const MAX_ROWS = 30;

/** Stores the first rows of a list on the device. The key must contain the user's ID. */
export const persistedList = <T>(key: string): PersistedList<T> => ({
  async read() {
    const savedRows = await storage.getJson<{ data?: T[] }>(key);
    return Array.isArray(savedRows?.data) ? savedRows.data : null;
  },
  save: (rows) => void storage.setJson(key, { data: rows.slice(0, MAX_ROWS), ts: Date.now() }),
});

/** Like `persistedList`, but for the user's own page; cleared on sign-out. */
export const persistedOwnList = <T>(key: string): PersistedList<T> => ({
  read: () => OwnPageCache.getStale<T[]>(key),
  save: (rows) => void OwnPageCache.save(key, rows.slice(0, MAX_ROWS)),
});
