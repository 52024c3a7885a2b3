export function withTimeout<T>(task: Promise<T>, limit: number, label: string): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`${label} took too long`)), limit);
  });
  return Promise.race([task, late]).finally(() => clearTimeout(timer));
}
