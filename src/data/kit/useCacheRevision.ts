import { useEffect, useState } from 'react';
import { QueryCache } from './queryCache';

/**
 * Returns a number that increases whenever the key is invalidated. Pass it as `refetchKey` to `useRead` to
 * refetch.
 */
export function useCacheRevision(key: string | null) {
  const [revision, setRevision] = useState(0);
  useEffect(
    () => (key === null ? undefined : QueryCache.watch(key, () => setRevision((now) => now + 1))),
    [key],
  );
  return revision;
}
