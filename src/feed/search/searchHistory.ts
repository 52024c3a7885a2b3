import { storage } from '../../core/store/storage';

/** It goes when somebody signs out (`forgetUser`). */
const STORAGE_KEY = 'yolv_search_history';
const MAX_SEARCHES = 10;

/** What was searched for on this device, newest first. */
export async function loadSearchHistory(): Promise<string[]> {
  const savedSearches = await storage.getJson(STORAGE_KEY);
  return Array.isArray(savedSearches) ? savedSearches.filter((text) => typeof text === 'string' && text) : [];
}

export const saveSearchHistory = (searches: string[]) =>
  searches.length ? storage.setJson(STORAGE_KEY, searches) : storage.remove(STORAGE_KEY);

/** Remembers a search that was sent off; answers the list as it is then. */
export async function saveSearch(text: string | null | undefined): Promise<string[]> {
  const before = await loadSearchHistory();
  const search = text?.trim();
  if (!search) return before;
  const searches = [search, ...before.filter((item) => item !== search)].slice(0, MAX_SEARCHES);
  await saveSearchHistory(searches);
  return searches;
}
