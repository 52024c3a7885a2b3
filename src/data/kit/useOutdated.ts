import { useEffect, useState } from 'react';
import { QueryCache } from './queryCache';

/** Rises whenever what is kept under the key went out of date: as the `part` of `useRead` it has it read anew. */
export function useOutdated(key: string | null) {
  const [turn, setTurn] = useState(0);
  useEffect(() => (key === null ? undefined : QueryCache.watch(key, () => setTurn((now) => now + 1))), [key]);
  return turn;
}
