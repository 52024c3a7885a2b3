import { storage } from '../../core/store/storage';
import { newId } from '../../core/text/ids';
import { dedupe } from './queryCache';

const keyOf = (what: string) => `sending:${what}`;

/**
 * The id under which something goes out that may stand only once: a booking, a payment. It stays the same until
 * `forgetId` says that a clear answer came, also after the app has ended, so that a second attempt finds what the first
 * one stored. `what` names the person too.
 */
export const keptId = (what: string): Promise<string> =>
  // Two that ask at once get the same one.
  dedupe(keyOf(what), async () => {
    const kept = await storage.getJson<string>(keyOf(what));
    if (kept) return kept;
    const id = newId();
    await storage.setJson(keyOf(what), id);
    return id;
  });

export const forgetId = (what: string) => storage.remove(keyOf(what));

/** All that went out under a name that begins so and has had no clear answer yet. */
export async function unanswered(beginning: string) {
  const keys = await storage.keys(keyOf(beginning));
  return Promise.all(
    keys.map(async (key) => ({ what: key.slice(keyOf('').length), id: await storage.getJson<string>(key) })),
  );
}

/** What went out under this id, among these. */
export const keptUnderId = async (id: string, beginning: string) =>
  (await unanswered(beginning)).find((one) => one.id === id)?.what;
