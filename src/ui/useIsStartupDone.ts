import { startTransition, useEffect, useState } from 'react';

const STARTUP_MS = 1200;

let isStartupDone = false;

/** True a moment after the start: for what lies out of sight until somebody scrolls there. */
export function useIsStartupDone() {
  const [isAtRest, setAtRest] = useState(isStartupDone);
  useEffect(() => {
    if (isAtRest) return;
    const timer = setTimeout(() => {
      isStartupDone = true;
      startTransition(() => setAtRest(true));
    }, STARTUP_MS);
    return () => clearTimeout(timer);
  }, [isAtRest]);
  return isAtRest;
}
