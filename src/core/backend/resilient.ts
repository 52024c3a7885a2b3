/** One way to perform an operation. Receives the number of the attempt, starting at 0. */
export type Tier<T = any> = (attempt: number) => PromiseLike<T> | T;

export interface ResilientOptions<T = any> {
  attemptsPerTier?: number;
  /** Retry delay before the second attempt. It doubles with each further one. */
  baseMs?: number;
  /** "<Component>.<action>", often with ":<record id>". */
  label?: string;
  /** Last alternative, tried after all others have failed or a fatal error has stopped them. */
  onExhausted?: Tier<T>;
  /** Returned if nothing succeeded. */
  fallbackValue?: T;
}

const TIER_NAMES = ['primary', 'secondary', 'tertiary', 'quaternary', 'quinary'];
const tierName = (index: number) => TIER_NAMES[index] ?? `tier${index + 1}`;

const delay = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));
const messageIn = (error: any) => String(error?.message ?? '').toLowerCase();

/** Returns whether no retry can succeed. */
export function isFatal(error: any): boolean {
  const status = error?.status ?? error?.code ?? error?.statusCode;
  if (typeof status === 'number') return status >= 400 && status <= 499;
  const message = messageIn(error);
  return message.includes('permission denied') || message.includes('invalid input');
}

/**
 * Returns whether Postgres rejected the statement: SQLSTATE class 22 (invalid data), 23 (constraint
 * violation) or 42 (access, syntax). Retrying is pointless, but the next alternative may succeed, such as an
 * upsert after a duplicate insert.
 */
const isRejected = (error: any) => /^(22|23|42)\w{3}$/.test(String(error?.code));

/** Returns whether the backend lacks a column, table or function. Another alternative may not need it. */
export function isSchemaMiss(error: any): boolean {
  if (typeof error?.code === 'string' && /^PGRST2\d\d$/i.test(error.code)) return true;
  const message = messageIn(error);
  return message.includes('schema cache') || message.includes('could not find the function');
}

/**
 * Retries an operation with growing delays. Throws if every attempt failed, but returns a response with a
 * fatal error unchanged.
 */
export async function attemptWithBackoff<T>(
  tier: Tier<T>,
  attempts = 3,
  baseMs = 300,
  label = 'op',
): Promise<T> {
  let last: unknown;
  for (let attempt = 0; attempt < attempts; attempt++) {
    try {
      const result = await tier(attempt);
      const error = result && typeof result === 'object' && (result as { error?: unknown }).error;
      if (!error || isFatal(error)) return result;
      last = error;
    } catch (error) {
      if (isFatal(error) || isSchemaMiss(error)) throw error;
      last = error;
    }
    if (isRejected(last)) break;
    if (attempt < attempts - 1) await delay(baseMs * 2 ** attempt + Math.random() * baseMs * 0.4);
  }
  throw last || new Error(`${label} failed after ${attempts} attempts`);
}

type Outcome<T> = { ok: true; value: T } | { ok: false; error: any };

export async function runTier<T>(
  tier: Tier<T>,
  attempts: number,
  baseMs: number,
  label: string,
): Promise<Outcome<T>> {
  try {
    return { ok: true, value: await attemptWithBackoff(tier, attempts, baseMs, label) };
  } catch (error) {
    return { ok: false, error };
  }
}

/** Tries the alternatives in order and never throws. Check the result of a write with `isWriteOk`. */
export async function resilient<T = any>(tiers: Tier<T>[], options: ResilientOptions<T> = {}): Promise<T> {
  const { attemptsPerTier = 3, baseMs = 300, label = 'operation', onExhausted } = options;
  const fallbackValue = (options.fallbackValue === undefined ? null : options.fallbackValue) as T;
  for (const [index, tier] of tiers.entries()) {
    const outcome = await runTier(tier, attemptsPerTier, baseMs, `${label}:${tierName(index)}`);
    if (outcome.ok) return outcome.value;
    if (isFatal(outcome.error)) break;
  }
  if (!onExhausted) return fallbackValue;
  const last = await runTier(onExhausted, attemptsPerTier, baseMs * 2, `${label}:mother`);
  return last.ok ? last.value : fallbackValue;
}

export function resilientRead<T = any>(
  full: Tier<T>,
  reduced: Tier<T>,
  cached: Tier<T>,
  fallbackValue: T = [] as T,
  label = 'read',
): Promise<T> {
  return resilient([full, reduced, cached], { label, fallbackValue, onExhausted: () => fallbackValue });
}

/** Returned by `resilientWrite` if nothing was stored or queued. */
export const NOT_WRITTEN = Object.freeze({ queued: true });

export function resilientWrite<T = any>(
  primary: Tier<T>,
  secondary?: Tier<T>,
  enqueue?: () => unknown,
  label = 'write',
): Promise<T | { queued: boolean }> {
  const queue =
    enqueue &&
    (async () => {
      await enqueue();
      return { queued: true };
    });
  return resilient<T | { queued: boolean }>([primary, secondary ?? primary, queue ?? primary], {
    baseMs: 400,
    label,
    fallbackValue: NOT_WRITTEN,
  });
}

export const withRetry = <T>(operation: Tier<T>, { maxAttempts = 3, baseDelayMs = 300 } = {}) =>
  attemptWithBackoff(operation, maxAttempts, baseDelayMs, 'withRetry');

interface ReadableCache {
  get(key: string): any;
  getStale?(key: string): any;
}

/** Returns an alternative that reads from the cache, expired entries included. */
export const cacheTier =
  (cache: ReadableCache, key: string): Tier =>
  async () => {
    const value = await (cache.getStale ? cache.getStale(key) : cache.get(key));
    if (value === undefined || value === null) throw new Error(`Cache miss: ${key}`);
    return value;
  };

interface QueryTiers<Q, T> {
  fullSelect: string;
  simpleSelect: string;
  minimalSelect?: string;
  buildQuery: (query: Q, columns: string) => PromiseLike<T> | T;
}

/** Returns alternatives of a query that request fewer and fewer columns. */
export const backendQueryTiers = <Q, T>(
  query: Q,
  { fullSelect, simpleSelect, minimalSelect = 'id, created_at', buildQuery }: QueryTiers<Q, T>,
): Tier<T>[] => [fullSelect, simpleSelect, minimalSelect].map((columns) => () => buildQuery(query, columns));
