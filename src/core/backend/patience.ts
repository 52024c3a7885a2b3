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
  const timer = setTimeout(() => stop.abort(), ms);
  signal?.addEventListener('abort', () => stop.abort());
  try {
    return await ask(stop.signal);
  } finally {
    clearTimeout(timer);
  }
}
