import { startTransition, useEffect, useState } from 'react';

const STARTUP_MS = 1200;

let isStartupDone = false;

/** Returns true shortly after the app has started, for rendering content below the first screen. */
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
