import { startTransition, useEffect, useState } from 'react';

const REST_MS = 1200;

let isStarted = false;

/** True a moment after the start: for what lies out of sight until somebody scrolls there. */
export function useAtRest() {
  const [isAtRest, setAtRest] = useState(isStarted);
  useEffect(() => {
    if (isAtRest) return;
    const timer = setTimeout(() => {
      isStarted = true;
      startTransition(() => setAtRest(true));
    }, REST_MS);
    return () => clearTimeout(timer);
  }, [isAtRest]);
  return isAtRest;
}
