import { useInsertionEffect, useState } from 'react';

/**
 * Drops late answers of older loads:
 * `const isLatest = start(); const rows = await load(); if (!isLatest()) return;`
 */
export function useLatest() {
  const [turn] = useState(() => {
    let current = 0;
    return {
      start() {
        const mine = ++current;
        return () => mine === current;
      },
      end() {
        current++;
      },
    };
  });
  // The one effect that outlasts hiding: an answer that comes meanwhile still counts.
  useInsertionEffect(() => turn.end, [turn]);
  return turn.start;
}
