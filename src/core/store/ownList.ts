import { storage } from './storage';

async function read<T>(key: string): Promise<T[]> {
  const list = await storage.getJson<T[]>(key);
  return Array.isArray(list) ? list : [];
}

const idOf = (one: unknown) => (one as { id?: string } | null)?.id ?? one;

/** A list that this device keeps for somebody. What they put on it as a guest goes with them when they sign in. */
export async function ownList<T>(key: string, guestKey: string): Promise<T[]> {
  const own = await read<T>(key);
  const asGuest = key === guestKey ? [] : await read<T>(guestKey);
  if (!asGuest.length) return own;
  const all = [...own, ...asGuest.filter((one) => !own.some((other) => idOf(other) === idOf(one)))];
  if (await storage.setJson(key, all)) await storage.remove(guestKey);
  return all;
}
