import { NO_LINE } from './noLine';

let waiting = 0;
/** Whether something that was asked for or sent has no answer yet. */
export const isWaiting = () => waiting > 0;

export async function waitFor<T>(answer: Promise<T>): Promise<T> {
  waiting++;
  try {
    return await answer;
  } finally {
    waiting--;
  }
}

/**
 * A request that is given up when no answer has begun by then. On a dead line a phone would wait for ever, and so would
 * whoever looks at the button.
 */
export async function within<T>(
  ms: number,
  ask: (signal: AbortSignal) => Promise<T>,
  signal?: AbortSignal | null,
): Promise<T> {
  const stop = new AbortController();
  let isLate = false;
  const timer = setTimeout(() => {
    isLate = true;
    stop.abort();
  }, ms);
  signal?.addEventListener('abort', () => stop.abort());
  try {
    return await waitFor(ask(stop.signal));
  } catch (error) {
    // What a browser says of it is nothing for people.
    throw isLate ? new TypeError(NO_LINE) : error;
  } finally {
    clearTimeout(timer);
  }
}
