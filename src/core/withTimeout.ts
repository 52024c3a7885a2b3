export function withTimeout<T>(task: Promise<T>, timeoutMs: number, label: string): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`${label} took too long`)), timeoutMs);
  });
  return Promise.race([task, timeout]).finally(() => clearTimeout(timer));
}

/** Returns undefined if the task fails or takes too long. Offline, a request can take a minute to fail. */
export const withSoftTimeout = <T>(task: Promise<T>, timeoutMs = 4000): Promise<T | undefined> =>
  withTimeout(task, timeoutMs, 'The answer').catch(() => undefined);
