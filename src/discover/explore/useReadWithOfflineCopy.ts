import { useEffect, useState } from 'react';
import { storage } from '../../core/store/storage';
import { useRead } from '../../data/kit/useRead';

/** `clearUserData` removes these entries on sign-out. */
const STORAGE_PREFIX = '@zuzez_explore:';

/** Reads data and saves the last result on this device. The saved copy is used when the request fails. */
export function useReadWithOfflineCopy<T>(
  name: string,
  read: () => Promise<T | undefined>,
  refreshKey: number | string,
) {
  const { state, value, reload } = useRead(name, read, String(refreshKey));
  const [savedCopy, setSavedCopy] = useState<T | null>(null);
  const isMissing = state === 'error' && value === undefined;
  useEffect(() => {
    if (isMissing)
      void storage
        .getJson<{ value: T }>(STORAGE_PREFIX + name)
        .then((saved) => setSavedCopy(saved?.value ?? null));
  }, [isMissing, name]);
  useEffect(() => {
    if (state === 'ready' && value !== undefined) void storage.setJson(STORAGE_PREFIX + name, { value });
  }, [state, value, name]);
  return { state, value: value ?? (isMissing ? (savedCopy ?? undefined) : undefined), reload };
}
