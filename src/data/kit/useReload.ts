import { useEffect, useEffectEvent, useState } from 'react';

/** Time after which a new request may replace one without a response. */
const HANGING_REQUEST_MS = 15_000;

/**
 * Returns a reload function that limits itself to one request at a time. Calls during a request cause a
 * single further one, so frequent changes don't overload a slow connection.
 */
export function useReload(isReading: boolean, read: () => void) {
  const [isDue, setDue] = useState(false);
  const [timeoutMs, setTimeoutMs] = useState(HANGING_REQUEST_MS);
  const runDueReload = useEffectEvent(() => {
    setDue(false);
    read();
  });
  useEffect(() => {
    if (!isDue) return;
    if (!isReading) return runDueReload();
    const timer = setTimeout(() => {
      // Double the delay. Otherwise responses slower than this would always be discarded by the next request.
      setTimeoutMs(2 * timeoutMs);
      runDueReload();
    }, timeoutMs);
    return () => clearTimeout(timer);
  }, [isDue, isReading, timeoutMs]);
  // A response has arrived, so reset the delay.
  useEffect(() => {
    if (!isReading) setTimeoutMs(HANGING_REQUEST_MS);
  }, [isReading]);
  return () => {
    if (isReading) setDue(true);
    else read();
  };
}
