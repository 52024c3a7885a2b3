import { useEffect, useState } from 'react';
import { QueryCache } from './queryCache';

/** Rises whenever what is kept under the key went out of date: as the `part` of `useRead` it has it read anew. */
export function useCacheRevision(key: string | null) {
  const [revision, setRevision] = useState(0);
  useEffect(
    () => (key === null ? undefined : QueryCache.watch(key, () => setRevision((now) => now + 1))),
    [key],
  );
  return revision;
}
