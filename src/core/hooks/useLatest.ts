import { useInsertionEffect, useState } from 'react';

/**
 * Drops late answers of older loads:
 * `const isLatest = start(); const rows = await load(); if (!isLatest()) return;`
 */
export function useLatest() {
  const [counter] = useState(() => {
    let current = 0;
    return {
      start() {
        const requestId = ++current;
        return () => requestId === current;
      },
      end() {
        current++;
      },
    };
  });
  // The one effect that outlasts hiding: an answer that comes meanwhile still counts.
  useInsertionEffect(() => counter.end, [counter]);
  return counter.start;
}
