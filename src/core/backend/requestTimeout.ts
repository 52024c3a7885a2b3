import { NETWORK_ERROR } from './networkError';

let pendingCount = 0;
/** Returns whether any request is waiting for its response. */
export const hasPendingRequests = () => pendingCount > 0;

export async function trackPending<T>(request: Promise<T>): Promise<T> {
  pendingCount++;
  try {
    return await request;
  } finally {
    pendingCount--;
  }
}

/** Aborts the request if no response starts within `ms`. `fetch` has no timeout of its own. */
export async function abortAfter<T>(
  ms: number,
  send: (signal: AbortSignal) => Promise<T>,
  signal?: AbortSignal | null,
): Promise<T> {
  const controller = new AbortController();
  let isTimedOut = false;
  const timer = setTimeout(() => {
    isTimedOut = true;
    controller.abort();
  }, ms);
  signal?.addEventListener('abort', () => controller.abort());
  try {
    return await trackPending(send(controller.signal));
  } catch (error) {
    // Replace the browser's technical message with a readable one.
    throw isTimedOut ? new TypeError(NETWORK_ERROR) : error;
  } finally {
    clearTimeout(timer);
  }
}
