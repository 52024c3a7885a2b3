import { log } from '../log';
import { messageOf } from '../text/mask';
import { showToast } from '../toast';
import { isTransientFailure } from './backendClient';
import { NOT_WRITTEN, resilient, type Tier } from './resilient';

/** One request, or several ways to send it: if the backend rejects one, the next is tried. */
type Request<R> = Tier<R> | Tier<R>[];

interface RequestOptions {
  /** How often a request without a response is sent. Reads: once by default. Writes: three times. */
  attempts?: number;
}

interface WriteOptions extends RequestOptions {
  /** Id that the client has generated for the new row. If it exists already, an earlier attempt succeeded. */
  newId?: string;
}

/** Result of a write. */
export interface WriteResult<T> {
  /** Undefined: there was no response, so it may be stored. */
  isStored: boolean | undefined;
  /** The stored data. */
  data?: T;
  /** Why the backend refused it, as a sentence for the user. */
  reason?: string | null;
  /** The backend's error. */
  error?: { code?: string; message?: string } | null;
}

/**
 * Returns the backend's reason for a refusal ("permission denied: wait for them to accept") as a sentence, or
 * null for other errors.
 */
export function refusalText(error: unknown): string | null {
  const reason = /^(?:permission denied|invalid input): (.+)$/s.exec(messageOf(error))?.[1];
  return reason ? `${reason[0].toUpperCase()}${reason.slice(1)}.` : null;
}

/**
 * Returns whether an insert failed because its id exists already. With RLS, Postgres names only the violated
 * constraint, not the value.
 */
export const isDuplicateId = (error: any) => error?.code === '23505' && /_pkey\b/.test(String(error.message));

/** Data of a successful response. */
type DataOf<R> = R extends { data: infer D; error: null }
  ? D
  : R extends { data: any; error: any }
    ? never
    : R;

const isResponse = (result: unknown): result is { data?: any; error: any; status?: number } =>
  !!result && typeof result === 'object' && 'error' in result;

/** No further attempt starts after this time: the user may have changed their mind or put the phone away. */
const RETRY_DEADLINE_MS = 10_000;
const RETRY_DELAY_MS = 400;
/** Status 408 stops all further retries. */
const TIMEOUT_ERROR = { status: 408, message: 'No answer in time' };

/**
 * Sends a request, and again if the backend didn't answer. `error` is the last one, without a code if there
 * was no answer.
 */
async function send<R>(label: string, request: Request<R>, attemptsPerTier: number) {
  const since = Date.now();
  let error: any = null;
  const tiers = [request].flat().map((tier) => async (attempt: number) => {
    if (Date.now() - since > RETRY_DEADLINE_MS) throw TIMEOUT_ERROR;
    try {
      const response = await tier(attempt);
      error = isResponse(response) ? response.error : null;
      const status = (response as { status?: number } | null)?.status;
      // An answer is final, unless there is another way to ask. `resilient` doesn't repeat errors with a status.
      const isFinal = error && status && !isTransientFailure({ status }) && !Array.isArray(request);
      return isFinal ? ({ error: { ...error, status } } as R) : response;
    } catch (thrown) {
      error = thrown ?? 'no response';
      throw thrown;
    }
  });
  const result = await resilient<R | null>(tiers, { label, attemptsPerTier });
  return { result, error };
}

/** Returns the data; null if there is no such row, undefined or the fallback if the request fails. */
export async function callRead<R, F = undefined>(
  label: string,
  request: Request<R>,
  { attempts = 1, fallback }: RequestOptions & { fallback?: F } = {},
): Promise<DataOf<R> | F> {
  const { result, error } = await send(label, request, attempts);
  if (!error) return isResponse(result) ? result.data : (result as DataOf<R>);
  log.error(label, error);
  return fallback as F;
}

/**
 * Returns whether a write succeeded. If RLS may filter the rows, request them back (`.select('id')`): an
 * empty result is a failure.
 */
export function isWriteOk(result: any, fallback: unknown = null): boolean {
  if (result === null || result === undefined || result === false) return false;
  if (result === fallback || result === NOT_WRITTEN || result.error) return false;
  if ('isStored' in Object(result)) return !!result.isStored;
  const rows = Array.isArray(result) ? result : result.data;
  return rows !== false && !(Array.isArray(rows) && rows.length === 0);
}

/**
 * Stores something and returns what became of it. Repeats the request if there is no response, so it must be
 * idempotent: an upsert, a client-generated id (`newId`), or `attempts: 1`.
 */
export async function callStore<R>(
  label: string,
  request: Request<R>,
  { attempts = 3, newId }: WriteOptions = {},
): Promise<WriteResult<DataOf<R>>> {
  const { result, error } = await send(label, request, attempts);
  if (newId !== undefined && isDuplicateId(error)) return { isStored: true };
  if (!error && isWriteOk(result)) return { isStored: true, data: isResponse(result) ? result.data : result };
  log.error(label, error ?? 'nothing was stored');
  return { isStored: error && !error.code ? undefined : false, reason: refusalText(error), error };
}

/** Sends a request, and once more if it got no response. Returns the raw response. */
export async function retryOnce<R extends { status: number }>(request: () => PromiseLike<R>): Promise<R> {
  const response = await request();
  if (response.status) return response;
  await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS));
  return request();
}

const REFUSED_WORDS = "This contains words that aren't allowed here.";

/**
 * Shows why a text was refused (`app.refused_terms` in the database), and returns the result. For callers that
 * drop the reason and show a general error.
 */
export function showRefusedWords<T>(result: WriteResult<T>) {
  if (result.reason === REFUSED_WORDS) showToast(REFUSED_WORDS, 'error');
  return result;
}

/** Like `callStore`, for callers who only need to know whether it was stored. */
export const callWrite = async (label: string, request: Request<unknown>, options?: WriteOptions) =>
  !!showRefusedWords(await callStore(label, request, options)).isStored;
