import { storage } from '../../core/store/storage';

/** Deleted on sign-out (`clearUserData`). */
const STORAGE_KEY = 'yolv_search_history';
const MAX_SEARCHES = 10;

/** Returns the searches made on this device, the latest first. */
export async function loadSearchHistory(): Promise<string[]> {
  const savedSearches = await storage.getJson(STORAGE_KEY);
  return Array.isArray(savedSearches) ? savedSearches.filter((text) => typeof text === 'string' && text) : [];
}

export const saveSearchHistory = (searches: string[]) =>
  searches.length ? storage.setJson(STORAGE_KEY, searches) : storage.remove(STORAGE_KEY);

/** Adds a search to the history and returns the updated list. */
export async function saveSearch(text: string | null | undefined): Promise<string[]> {
  const before = await loadSearchHistory();
  const search = text?.trim();
  if (!search) return before;
  const searches = [search, ...before.filter((item) => item !== search)].slice(0, MAX_SEARCHES);
  await saveSearchHistory(searches);
  return searches;
}
