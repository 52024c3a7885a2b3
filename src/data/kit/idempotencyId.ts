import { storage } from '../../core/store/storage';
import { newId } from '../../core/text/ids';
import { dedupe } from './queryCache';

const storageKey = (requestKey: string) => `sending:${requestKey}`;

/**
 * Returns the idempotency ID for a request that must be stored only once, such as a booking. It stays the
 * same, even after a restart, until `clearIdempotencyId` is called. `requestKey` identifies the request and
 * its user.
 */
export const getIdempotencyId = (requestKey: string): Promise<string> =>
  // Simultaneous calls must get the same ID.
  dedupe(storageKey(requestKey), async () => {
    const storedId = await storage.getJson<string>(storageKey(requestKey));
    if (storedId) return storedId;
    const id = newId();
    await storage.setJson(storageKey(requestKey), id);
    return id;
  });

export const clearIdempotencyId = (requestKey: string) => storage.remove(storageKey(requestKey));

/** Returns the requests with this key prefix that have no clear response yet. */
export async function listPendingRequests(keyPrefix: string) {
  const keys = await storage.keys(storageKey(keyPrefix));
  return Promise.all(
    keys.map(async (key) => ({
      what: key.slice(storageKey('').length),
      id: await storage.getJson<string>(key),
    })),
  );
}

/** Returns the key of the pending request with this ID. */
export const findPendingRequest = async (id: string, keyPrefix: string) =>
  (await listPendingRequests(keyPrefix)).find((request) => request.id === id)?.what;
