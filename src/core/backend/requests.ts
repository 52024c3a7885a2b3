import { log } from '../log';
import { messageOf } from '../text/mask';
import { NOT_WRITTEN, type ResilientOptions, resilient, type Tier } from './resilient';

type Request<R> = Tier<R>;

/** The backend's own no ("permission denied: wait for them to accept") as a sentence for the user, else null. */
export function refusalText(error: unknown): string | null {
  const reason = /^(?:permission denied|invalid input): (.+)$/s.exec(messageOf(error))?.[1];
  return reason ? `${reason[0].toUpperCase()}${reason.slice(1)}.` : null;
}

interface Options extends Pick<ResilientOptions, 'attemptsPerTier' | 'baseMs'> {
  /** Somebody waits for it, and hears of it in time: see `TRIED_MS`. */
  hasDeadline?: boolean;
}

export interface StoreOptions extends Options {
  /** The backend's own no is raised, and told by `useOptimistic`: another try would change nothing. */
  throwsRefusal?: boolean;
}

/**
 * So long what somebody waits for is tried by itself: by then they may think otherwise, or put the phone away, and have to
 * know how things stand.
 */
const RETRY_DEADLINE_MS = 10_000;
/** No further try changes anything. */
const TIMEOUT_ERROR = { status: 408, message: 'No answer in time' };

export function withRetryDeadline<R>(request: Request<R>): Request<R> {
  const since = Date.now();
  return (attempt) => {
    if (Date.now() - since > RETRY_DEADLINE_MS) throw TIMEOUT_ERROR;
    return request(attempt);
  };
}

/** What a request's answer holds when it succeeded. */
type DataOf<R> = R extends { data: infer D; error: null }
  ? D
  : R extends { data: any; error: any }
    ? never
    : R;

const errorIn = (result: any) => (result && typeof result === 'object' ? result.error : null);

/** The answer of one request, or of the first of several ways that succeeds; null when it failed. */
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
 * The data of one request, or of the first of several ways that succeeds (several are retried).
 * A failed read answers undefined, or the fallback: null always means "there is none".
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
 * Whether a write did what it was meant to. Ask for the changed rows back (`.select('id')`) when
 * the rows may be refused: none changed is a failure.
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
  /** The id that the new row was given here: finding it stored already means that an earlier attempt arrived. */
  newId?: string;
}

/** Under row rules the database keeps back which values were taken, but names what they broke. */
export const isDuplicateId = (error: any) => error?.code === '23505' && /_pkey\b/.test(String(error.message));

/** One more try; for a write see `writeTwice`. */
export const ONE_RETRY = { attemptsPerTier: 2, baseMs: 400 };

/** Reads what much hangs on: it is asked for once more before it counts as unread. */
export const readWithRetry = <R>(label: string, request: Request<R>) =>
  callRead(label, [request], undefined, ONE_RETRY);

/** The same for a request whose answer is wanted as it is: it is asked once more when none came. */
export async function retryOnce<R extends { status: number }>(send: () => PromiseLike<R>): Promise<R> {
  const response = await send();
  if (response.status) return response;
  await new Promise((resolve) => setTimeout(resolve, ONE_RETRY.baseMs));
  return send();
}

/** Whether the write was stored; several ways are tried in order and retried. */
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

/** For what changes nothing when it arrives a second time: only its answer may have got lost. */
export const writeWithRetry = (label: string, request: Request<unknown>, options: WriteOptions = {}) =>
  callWrite(label, [request], { ...ONE_RETRY, ...options });

/** As `callWrite`, but answers the stored rows that the request asks back, or null. */
export async function callStore<R>(
  label: string,
  request: Request<R> | Request<R>[],
  options: StoreOptions = {},
): Promise<DataOf<R> | null> {
  const result: any = await write(label, request, options);
  return result && typeof result === 'object' && 'data' in result ? (result.data ?? null) : result;
}
