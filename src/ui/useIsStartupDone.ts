import { startTransition, useEffect, useState } from 'react';

const STARTUP_MS = 1200;

let isStartupDone = false;

/** Returns true shortly after the app has started, for rendering content below the first screen. */
export function useIsStartupDone() {
  const [isDone, setDone] = useState(isStartupDone);
  useEffect(() => {
    if (isDone) return;
    const timer = setTimeout(() => {
      isStartupDone = true;
      startTransition(() => setDone(true));
    }, STARTUP_MS);
    return () => clearTimeout(timer);
  }, [isDone]);
  return isDone;
}
