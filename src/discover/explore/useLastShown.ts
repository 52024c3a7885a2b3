import { useEffect, useState } from 'react';
import { storage } from '../../core/store/storage';
import { useRead } from '../../data/kit/useRead';

/** All of it goes when somebody signs out (`forgetUser`). */
const PREFIX = '@zuzez_explore:';

/** A read whose last answer is kept on this device: it stands in when nothing can be read. */
export function useLastShown<T>(name: string, read: () => Promise<T | undefined>, turn: number | string) {
  const { state, value, reload } = useRead(name, read, String(turn));
  const [kept, setKept] = useState<T | null>(null);
  const isMissing = state === 'error' && value === undefined;
  useEffect(() => {
    if (isMissing)
      void storage.getJson<{ value: T }>(PREFIX + name).then((found) => setKept(found?.value ?? null));
  }, [isMissing, name]);
  useEffect(() => {
    if (state === 'ready' && value !== undefined) void storage.setJson(PREFIX + name, { value });
  }, [state, value, name]);
  return { state, value: value ?? (isMissing ? (kept ?? undefined) : undefined), reload };
}
