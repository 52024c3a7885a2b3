import { storage } from '../../core/store/storage';
import { newId } from '../../core/text/ids';
import { dedupe } from './queryCache';

const storageKey = (what: string) => `sending:${what}`;

/**
 * Returns the idempotency ID for a request that must be stored only once, such as a booking. It stays the
 * same, even after a restart, until `clearIdempotencyId` confirms a clear response. `what` identifies the
 * request and its user.
 */
export const getIdempotencyId = (what: string): Promise<string> =>
  // Simultaneous calls must get the same ID.
  dedupe(storageKey(what), async () => {
    const storedId = await storage.getJson<string>(storageKey(what));
    if (storedId) return storedId;
    const id = newId();
    await storage.setJson(storageKey(what), id);
    return id;
  });

export const clearIdempotencyId = (what: string) => storage.remove(storageKey(what));

/** Returns the requests with this key prefix that have no clear response yet. */
export async function listPendingRequests(beginning: string) {
  const keys = await storage.keys(storageKey(beginning));
  return Promise.all(
    keys.map(async (key) => ({
      what: key.slice(storageKey('').length),
      id: await storage.getJson<string>(key),
    })),
  );
}

/** Returns the key of the pending request with this ID. */
export const findPendingRequest = async (id: string, beginning: string) =>
  (await listPendingRequests(beginning)).find((request) => request.id === id)?.what;
