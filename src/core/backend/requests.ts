import { log } from '../log';
import { messageOf } from '../text/mask';
import { NOT_WRITTEN, type ResilientOptions, resilient, type Tier } from './resilient';

type Request<R> = Tier<R>;

/**
 * Returns the backend's reason for a refusal ("permission denied: wait for them to accept") as a sentence, or
 * null for other errors.
 */
export function refusalText(error: unknown): string | null {
  const reason = /^(?:permission denied|invalid input): (.+)$/s.exec(messageOf(error))?.[1];
  return reason ? `${reason[0].toUpperCase()}${reason.slice(1)}.` : null;
}

interface Options extends Pick<ResilientOptions, 'attemptsPerTier' | 'baseMs'> {
  /** The user is waiting for the result. Stops retrying after `RETRY_DEADLINE_MS`. */
  hasDeadline?: boolean;
}

export interface StoreOptions extends Options {
  /** Throws refusals instead of returning null, so that `useOptimisticWrite` can show their reason. */
  throwsRefusal?: boolean;
}

/**
 * Maximum time for retries while the user waits. Later they may have changed their mind or put the phone
 * away.
 */
const RETRY_DEADLINE_MS = 10_000;
/** Status 408 stops all further retries. */
const TIMEOUT_ERROR = { status: 408, message: 'No answer in time' };

export function withRetryDeadline<R>(request: Request<R>): Request<R> {
  const since = Date.now();
  return (attempt) => {
    if (Date.now() - since > RETRY_DEADLINE_MS) throw TIMEOUT_ERROR;
    return request(attempt);
  };
}

/** Data of a successful response. */
type DataOf<R> = R extends { data: infer D; error: null }
  ? D
  : R extends { data: any; error: any }
    ? never
    : R;

const errorIn = (result: any) => (result && typeof result === 'object' ? result.error : null);

/**
 * Returns the response of one request, or of the first alternative that succeeds; null if all alternatives
 * fail.
 */
async function sendRequest<R>(
  label: string,
  request: Request<R> | Request<R>[],
  { hasDeadline, ...options }: Options,
): Promise<R | null> {
  if (Array.isArray(request))
    return resilient<R | null>(
      hasDeadline ? request.map((alternative) => withRetryDeadline(alternative)) : request,
      {
        ...options,
        label,
      },
    );
  try {
    return await request(0);
  } catch (error) {
    return { error } as R;
  }
}

/**
 * Returns the data of one request, or of the first alternative that succeeds. Alternatives are retried.
 *
 * Returns undefined or the fallback on failure; null always means "no row".
 */
export async function callRead<R, F = undefined>(
  label: string,
  request: Request<R> | Request<R>[],
  fallback?: F,
  options: Options = {},
): Promise<DataOf<R> | F> {
  const result: any = await sendRequest(label, request, options);
  if (result && typeof result === 'object' && 'error' in result) {
    if (!result.error) return result.data;
    log.error(label, result.error);
    return fallback as F;
  }
  if (result !== null || !Array.isArray(request)) return result;
  log.error(label, 'every way of reading failed');
  return fallback as F;
}

/**
 * Returns whether a write succeeded. If RLS may filter the rows, request them back (`.select('id')`): an
 * empty result is a failure.
 */
export function isWriteOk(result: any, fallback: unknown = null): boolean {
  if (result === null || result === undefined || result === false) return false;
  if (result === fallback || result === NOT_WRITTEN || errorIn(result)) return false;
  const rows = Array.isArray(result) ? result : result.data;
  return rows !== false && !(Array.isArray(rows) && rows.length === 0);
}

async function write<R>(
  label: string,
  request: Request<R> | Request<R>[],
  { throwsRefusal, ...options }: StoreOptions,
): Promise<R | null> {
  const result = await sendRequest(label, request, options);
  if (isWriteOk(result)) return result;
  const error = errorIn(result);
  log.error(label, error ?? 'nothing was stored');
  if (throwsRefusal && refusalText(error)) throw error;
  return null;
}

interface WriteOptions extends StoreOptions {
  /** Id that the client has generated for the new row. If it exists already, an earlier attempt succeeded. */
  newId?: string;
}

/**
 * Returns whether an insert failed because its id exists already. With RLS, Postgres names only the violated
 * constraint, not the value.
 */
export const isDuplicateId = (error: any) => error?.code === '23505' && /_pkey\b/.test(String(error.message));

/** Options for a single retry. Writes use `writeWithRetry` instead. */
export const RETRY_ONCE = { attemptsPerTier: 2, baseMs: 400 };

/** Retries an important read once. */
export const readWithRetry = <R>(label: string, request: Request<R>) =>
  callRead(label, [request], undefined, RETRY_ONCE);

/** Sends a request, and once more if it got no response. Returns the raw response. */
export async function retryOnce<R extends { status: number }>(send: () => PromiseLike<R>): Promise<R> {
  const response = await send();
  if (response.status) return response;
  await new Promise((resolve) => setTimeout(resolve, RETRY_ONCE.baseMs));
  return send();
}

/** Returns whether the write was stored. Alternatives are tried in order and retried. */
export async function callWrite(
  label: string,
  request: Request<unknown> | Request<unknown>[],
  { newId, ...options }: WriteOptions = {},
): Promise<boolean> {
  const acceptDuplicate = (alternative: Request<unknown>) => async (attempt: number) => {
    const result = await alternative(attempt);
    return newId !== undefined && isDuplicateId(errorIn(result)) ? true : result;
  };
  const requests = Array.isArray(request) ? request.map(acceptDuplicate) : acceptDuplicate(request);
  return (await write(label, requests, options)) !== null;
}

/**
 * Retries a write once. Use it only for idempotent writes: the first attempt may have succeeded although its
 * response was lost.
 */
export const writeWithRetry = (label: string, request: Request<unknown>, options: WriteOptions = {}) =>
  callWrite(label, [request], { ...RETRY_ONCE, ...options });

/** Works like `callWrite`, but returns the stored rows, or null on failure. */
export async function callStore<R>(
  label: string,
  request: Request<R> | Request<R>[],
  options: StoreOptions = {},
): Promise<DataOf<R> | null> {
  const result: any = await write(label, request, options);
  return result && typeof result === 'object' && 'data' in result ? (result.data ?? null) : result;
}
