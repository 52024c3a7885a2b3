import { useEffect, useEffectEvent, useState } from 'react';

/** So long a request waits for its answer to begin: one that hangs holds back the next no longer, at first. */
const HANGING_REQUEST_MS = 15_000;

/**
 * For what is read anew whenever something changes: in a rush that comes faster than a slow line answers. Whoever asks while it
 * is being read is answered by one more reading after that.
 */
export function useReload(isReading: boolean, read: () => void) {
  const [isDue, setDue] = useState(false);
  const [patience, setPatience] = useState(HANGING_REQUEST_MS);
  const readOn = useEffectEvent(() => {
    setDue(false);
    read();
  });
  useEffect(() => {
    if (!isDue) return;
    if (!isReading) return readOn();
    const timer = setTimeout(() => {
      // What takes longer than that would never be answered: each reading drops the one before.
      setPatience(2 * patience);
      readOn();
    }, patience);
    return () => clearTimeout(timer);
  }, [isDue, isReading, patience]);
  // The line answers: one that hangs later on is another matter.
  useEffect(() => {
    if (!isReading) setPatience(HANGING_REQUEST_MS);
  }, [isReading]);
  return () => {
    if (isReading) setDue(true);
    else read();
  };
}
