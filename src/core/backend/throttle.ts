import { isWriteOk } from './requests';

const CLEANUP_AFTER_MS = 60_000;
const acceptedAt = new Map<string, number>();

/**
 * Returns true if the key was accepted less than the interval ago. Rejected calls don't extend the interval.
 */
export function isThrottled(key: string, intervalMs = 2000): boolean {
  const now = Date.now();
  for (const [old, time] of acceptedAt) if (now - time > CLEANUP_AFTER_MS) acceptedAt.delete(old);
  const last = acceptedAt.get(key);
  if (last !== undefined && Math.abs(now - last) < intervalMs) return true;
  acceptedAt.set(key, now);
  return false;
}

interface Action {
  value: unknown;
  result: Promise<any>;
  /** Time at which the write ended; null while it is running. */
  doneAt: number | null;
}

const actions = new Map<string, Action>();

/**
 * Runs a write once for repeated taps:
 * - The same value joins the running write, or reuses its result within the interval.
 * - Another value waits for the running write, then runs.
 * - A failed write can be retried at once.
 */
export function dedupeWrite<T>(
  key: string,
  value: unknown,
  intervalMs: number,
  write: () => Promise<T>,
): Promise<T> {
  const now = Date.now();
  for (const [old, { doneAt }] of actions) if (doneAt && now - doneAt > CLEANUP_AFTER_MS) actions.delete(old);
  const last = actions.get(key);
  if (last && last.value === value && (last.doneAt === null || Math.abs(now - last.doneAt) < intervalMs))
    return last.result;

  const running = last && last.doneAt === null ? last.result.catch(() => {}) : null;
  const action: Action = { value, doneAt: null, result: running ? running.then(write) : write() };
  actions.set(key, action);
  const end = (isStored: boolean) => {
    action.doneAt = Date.now();
    if (!isStored && actions.get(key) === action) actions.delete(key);
  };
  action.result.then(
    (result) => end(isWriteOk(result)),
    () => end(false),
  );
  return action.result;
}

interface Limit {
  maxPerWindow?: number;
  windowMs?: number;
  onBlocked?: (message: string) => void;
}

const buckets = new Map<string, { count: number; windowStart: number }>();

export function rateLimitCheck(
  key: string,
  { maxPerWindow = 10, windowMs = 60_000, onBlocked }: Limit = {},
): { allowed: true } | { allowed: false; message: string } {
  const now = Date.now();
  const bucket = buckets.get(key) ?? { count: 0, windowStart: now };
  // The device's clock may have been set back.
  if (Math.abs(now - bucket.windowStart) > windowMs) Object.assign(bucket, { count: 0, windowStart: now });
  bucket.count++;
  buckets.set(key, bucket);
  if (bucket.count <= maxPerWindow) return { allowed: true };
  const seconds = Math.ceil((windowMs - (now - bucket.windowStart)) / 1000);
  const message = `Too many requests. Wait ${seconds}s before trying again.`;
  onBlocked?.(message);
  return { allowed: false, message };
}
