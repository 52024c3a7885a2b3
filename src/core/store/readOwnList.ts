import { storage } from './storage';

async function read<T>(key: string): Promise<T[]> {
  const list = await storage.getJson<T[]>(key);
  return Array.isArray(list) ? list : [];
}

const idOf = (entry: unknown) => (entry as { id?: string } | null)?.id ?? entry;

/**
 * Returns a list that is stored on this device. After the sign-in, it includes the entries that the user
 * added while signed out.
 */
export async function readOwnList<T>(key: string, signedOutKey: string): Promise<T[]> {
  const ownEntries = await read<T>(key);
  const signedOutEntries = key === signedOutKey ? [] : await read<T>(signedOutKey);
  if (!signedOutEntries.length) return ownEntries;
  const all = [
    ...ownEntries,
    ...signedOutEntries.filter(
      (signedOutEntry) => !ownEntries.some((ownEntry) => idOf(ownEntry) === idOf(signedOutEntry)),
    ),
  ];
  if (await storage.setJson(key, all)) await storage.remove(signedOutKey);
  return all;
}
