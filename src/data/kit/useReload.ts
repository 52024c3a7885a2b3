import { useEffect, useEffectEvent, useState } from 'react';

/** So long a request waits for its answer to begin: one that hangs holds back the next no longer. */
const HANGS_MS = 15_000;

/**
 * For what is read anew whenever something changes: in a rush that comes faster than a slow line answers. Whoever asks while it
 * is being read is answered by one more reading after that.
 */
export function useReload(isReading: boolean, read: () => void) {
  const [isDue, setDue] = useState(false);
  const readOn = useEffectEvent(() => {
    setDue(false);
    read();
  });
  useEffect(() => {
    if (!isDue) return;
    if (!isReading) return readOn();
    const timer = setTimeout(() => readOn(), HANGS_MS);
    return () => clearTimeout(timer);
  }, [isDue, isReading]);
  return () => {
    if (isReading) setDue(true);
    else read();
  };
}
