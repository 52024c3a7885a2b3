import { useInsertionEffect, useState } from 'react';

/**
 * Ignores responses to outdated requests:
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
  // `useInsertionEffect` isn't cleaned up when `<Activity>` hides the tree, so responses that arrive
  // meanwhile still count.
  useInsertionEffect(() => counter.end, [counter]);
  return counter.start;
}
