import { storage } from './storage';

async function read<T>(key: string): Promise<T[]> {
  const list = await storage.getJson<T[]>(key);
  return Array.isArray(list) ? list : [];
}

const idOf = (entry: unknown) => (entry as { id?: string } | null)?.id ?? entry;

/**
 * Returns a list that is stored on this device. After the sign-in, it includes the entries that the user
 * added as a guest.
 */
export async function readOwnList<T>(key: string, guestKey: string): Promise<T[]> {
  const ownEntries = await read<T>(key);
  const guestEntries = key === guestKey ? [] : await read<T>(guestKey);
  if (!guestEntries.length) return ownEntries;
  const all = [
    ...ownEntries,
    ...guestEntries.filter(
      (guestEntry) => !ownEntries.some((ownEntry) => idOf(ownEntry) === idOf(guestEntry)),
    ),
  ];
  if (await storage.setJson(key, all)) await storage.remove(guestKey);
  return all;
}
