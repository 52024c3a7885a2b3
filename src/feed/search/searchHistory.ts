import { storage } from '../../core/store/storage';

/** It goes when somebody signs out (`forgetUser`). */
const KEY = 'yolv_search_history';
const KEPT = 10;

/** What was searched for on this device, newest first. */
export async function readSearches(): Promise<string[]> {
  const stored = await storage.getJson(KEY);
  return Array.isArray(stored) ? stored.filter((text) => typeof text === 'string' && text) : [];
}

export const keepSearches = (searches: string[]) =>
  searches.length ? storage.setJson(KEY, searches) : storage.remove(KEY);

/** Remembers a search that was sent off; answers the list as it is then. */
export async function saveSearch(text: string | null | undefined): Promise<string[]> {
  const before = await readSearches();
  const search = text?.trim();
  if (!search) return before;
  const searches = [search, ...before.filter((one) => one !== search)].slice(0, KEPT);
  await keepSearches(searches);
  return searches;
}
