import { isWriteOk } from './requests';

const CLEANUP_AFTER_MS = 60_000;
const acceptedAt = new Map<string, number>();

/** True when the key was accepted less than the interval ago; a burst of taps does not extend the pause. */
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
  /** When the write succeeded. */
  doneAt: number | null;
}

const actions = new Map<string, Action>();

/**
 * Runs a write once for a burst of equal taps: a repeat joins the running write, or gets its answer
 * again within the interval after it. Another value (a vibe taken back, another answer) is a new
 * action and follows the running one; a failed write may be tried again at once.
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
