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

/** What went out under this id and has had no clear answer yet, among all whose name begins so. */
export async function keptUnderId(id: string, beginning: string): Promise<string | undefined> {
  for (const key of await storage.keys(keyOf(beginning)))
    if ((await storage.getJson<string>(key)) === id) return key.slice(keyOf('').length);
}
