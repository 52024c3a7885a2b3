import { startTransition, useEffect, useState } from 'react';

const REST_MS = 1200;

/** True a moment after the start: for what lies out of sight until somebody scrolls there. */
export function useAtRest() {
  const [isAtRest, setAtRest] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => startTransition(() => setAtRest(true)), REST_MS);
    return () => clearTimeout(timer);
  }, []);
  return isAtRest;
}
