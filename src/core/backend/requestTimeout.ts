import { NETWORK_ERROR } from './networkError';

let pendingCount = 0;
/** Whether something that was asked for or sent has no answer yet. */
export const hasPendingRequests = () => pendingCount > 0;

export async function trackPending<T>(request: Promise<T>): Promise<T> {
  pendingCount++;
  try {
    return await request;
  } finally {
    pendingCount--;
  }
}

/**
 * A request that is given up when no answer has begun by then. On a dead line a phone would wait for ever, and so would
 * whoever looks at the button.
 */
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
    // What a browser says of it is nothing for people.
    throw isTimedOut ? new TypeError(NETWORK_ERROR) : error;
  } finally {
    clearTimeout(timer);
  }
}
