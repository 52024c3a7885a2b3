import { storage } from './storage';

async function read<T>(key: string): Promise<T[]> {
  const list = await storage.getJson<T[]>(key);
  return Array.isArray(list) ? list : [];
}

const idOf = (entry: unknown) => (entry as { id?: string } | null)?.id ?? entry;

/** A list that this device keeps for somebody. What they put on it as a guest goes with them when they sign in. */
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
