import { backendClient, isTrouble } from '../../core/backend/backendClient';
import { storage } from '../../core/store/storage';
import { newId } from '../../core/text/ids';
import { dedupe } from '../kit/queryCache';

/** Where a payment of this kind stands under the id that this device gave it. A gig, too, is offered once. */
const STORED_IN = {
  gift: 'coin_ledger',
  cashout: 'cashout_requests',
  boost: 'ad_tokens',
  gig: 'gig_posts',
} as const;
export type PaymentKind = keyof typeof STORED_IN;

interface Sent {
  id: string;
  at: number;
}

const TRIES = 3;
const PAUSE_MS = 400;
/** Whoever has waited so long decides about another try. */
const PATIENCE_MS = 10_000;
/** Whatever was on its way has arrived by then, or never will. */
const ON_ITS_WAY_MS = 60_000;

const keyOf = (userId: string, kind: PaymentKind, what = '') => `zuzez_payment:${userId}:${kind}:${what}`;

interface Answer {
  data: unknown;
  error: unknown;
  status: number;
}

/**
 * Pays under an id that stays on this device until a clear answer came, also after the app was closed: the same payment
 * sent again is the same one, and taps while it is on its way are the same tap. Null when nobody could say whether it was made.
 */
export function payOnce<A extends Answer>(
  userId: string,
  kind: PaymentKind,
  /** All that makes it this payment and no other. */
  what: string,
  pay: (id: string) => PromiseLike<A>,
): Promise<A | null> {
  const key = keyOf(userId, kind, what);
  return dedupe(key, async () => {
    const began = Date.now();
    const id = (await storage.getJson<Sent>(key))?.id ?? newId();
    await storage.setJson(key, { id, at: began });
    for (let tries = 1; ; tries++) {
      const answer = await Promise.resolve(pay(id)).catch(() => null);
      if (answer && !isTrouble(answer)) {
        await storage.remove(key);
        return answer;
      }
      if (tries === TRIES || Date.now() - began > PATIENCE_MS) return null;
      await new Promise((resolve) => setTimeout(resolve, PAUSE_MS * tries));
    }
  });
}

/** Finds out about payments that got no answer; true when one of them was made. */
export async function settlePayments(userId: string, kind: PaymentKind): Promise<boolean> {
  const keys = await storage.keys(keyOf(userId, kind));
  if (!keys.length) return false;
  const sent = await Promise.all(keys.map((key) => storage.getJson<Sent>(key)));
  const ids = sent.flatMap((one) => one?.id ?? []);
  const { data } = await backendClient.from(STORED_IN[kind]).select('id').in('id', ids);
  if (!data) return false;
  const isMade = (one: Sent | null) => data.some(({ id }) => id === one?.id);
  await Promise.all(
    sent.map((one, at) =>
      isMade(one) || Date.now() - (one?.at ?? 0) > ON_ITS_WAY_MS ? storage.remove(keys[at]) : undefined,
    ),
  );
  return data.length > 0;
}
