export function withTimeout<T>(task: Promise<T>, limit: number, label: string): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`${label} took too long`)), limit);
  });
  return Promise.race([task, late]).finally(() => clearTimeout(timer));
}

/** What comes soon; undefined for all else. On a dead line, a minute goes by until it is known that nothing comes. */
export const soon = <T>(task: Promise<T>, limit = 4000): Promise<T | undefined> =>
  withTimeout(task, limit, 'The answer').catch(() => undefined);
