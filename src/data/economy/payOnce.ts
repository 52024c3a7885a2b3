import { backendClient, isTransientFailure } from '../../core/backend/backendClient';
import { storage } from '../../core/store/storage';
import { newId } from '../../core/text/ids';
import { dedupe } from '../kit/queryCache';

/**
 * Tables that store each kind of payment under its client-generated ID. Gigs use the same mechanism to avoid
 * duplicates.
 */
const PAYMENT_TABLES = {
  gift: 'coin_ledger',
  cashout: 'cashout_requests',
  boost: 'ad_tokens',
  gig: 'gig_posts',
} as const;
export type PaymentKind = keyof typeof PAYMENT_TABLES;

interface PaymentAttempt {
  id: string;
  at: number;
}

const MAX_ATTEMPTS = 3;
const RETRY_DELAY_MS = 400;
/** Automatic retries stop after this time. Then the user decides about another attempt. */
const TIMEOUT_MS = 10_000;
/** A payment that isn't stored after this time counts as lost, and its ID is discarded. */
const MAX_REQUEST_AGE_MS = 60_000;

const paymentKey = (userId: string, kind: PaymentKind, details = '') =>
  `zuzez_payment:${userId}:${kind}:${details}`;

interface PaymentResponse {
  data: unknown;
  error: unknown;
  status: number;
}

/**
 * Sends a payment under an ID that is kept on the device until the response is clear, even after a restart.
 * Retries and repeated taps therefore pay only once. Returns null if it is unknown whether the payment was
 * made.
 */
export function payOnce<A extends PaymentResponse>(
  userId: string,
  kind: PaymentKind,
  /** Identifies the payment; equal values count as the same payment. */
  details: string,
  pay: (id: string) => PromiseLike<A>,
): Promise<A | null> {
  const key = paymentKey(userId, kind, details);
  return dedupe(key, async () => {
    const began = Date.now();
    const id = (await storage.getJson<PaymentAttempt>(key))?.id ?? newId();
    await storage.setJson(key, { id, at: began });
    for (let tries = 1; ; tries++) {
      const response = await Promise.resolve(pay(id)).catch(() => null);
      if (response && !isTransientFailure(response)) {
        await storage.remove(key);
        return response;
      }
      if (tries === MAX_ATTEMPTS || Date.now() - began > TIMEOUT_MS) return null;
      await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS * tries));
    }
  });
}

/** Checks payments without a response. Returns true if one of them was made. */
export async function confirmPendingPayments(userId: string, kind: PaymentKind): Promise<boolean> {
  const keys = await storage.keys(paymentKey(userId, kind));
  if (!keys.length) return false;
  const attempts = await Promise.all(keys.map((key) => storage.getJson<PaymentAttempt>(key)));
  const ids = attempts.flatMap((attempt) => attempt?.id ?? []);
  const { data } = await backendClient.from(PAYMENT_TABLES[kind]).select('id').in('id', ids);
  if (!data) return false;
  const isRecorded = (attempt: PaymentAttempt | null) => data.some(({ id }) => id === attempt?.id);
  await Promise.all(
    attempts.map((attempt, index) =>
      isRecorded(attempt) || Date.now() - (attempt?.at ?? 0) > MAX_REQUEST_AGE_MS
        ? storage.remove(keys[index])
        : undefined,
    ),
  );
  return data.length > 0;
}
