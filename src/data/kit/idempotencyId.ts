import { storage } from '../../core/store/storage';
import { newId } from '../../core/text/ids';
import { dedupe } from './queryCache';

const storageKey = (what: string) => `sending:${what}`;

/**
 * The id under which something goes out that may stand only once: a booking, a payment. It stays the same until
 * `forgetId` says that a clear answer came, also after the app has ended, so that a second attempt finds what the first
 * one stored. `what` names the person too.
 */
export const getIdempotencyId = (what: string): Promise<string> =>
  // Two that ask at once get the same one.
  dedupe(storageKey(what), async () => {
    const storedId = await storage.getJson<string>(storageKey(what));
    if (storedId) return storedId;
    const id = newId();
    await storage.setJson(storageKey(what), id);
    return id;
  });

export const clearIdempotencyId = (what: string) => storage.remove(storageKey(what));

/** All that went out under a name that begins so and has had no clear answer yet. */
export async function listPendingRequests(beginning: string) {
  const keys = await storage.keys(storageKey(beginning));
  return Promise.all(
    keys.map(async (key) => ({
      what: key.slice(storageKey('').length),
      id: await storage.getJson<string>(key),
    })),
  );
}

/** What went out under this id, among these. */
export const findPendingRequest = async (id: string, beginning: string) =>
  (await listPendingRequests(beginning)).find((request) => request.id === id)?.what;
