import { useEffect, useState } from 'react';
import { isOffline } from './connection';
import { watchConnection } from './networkState';

const LOOK_MS = 2000;

/** Whether there is no connection, for buttons that can do nothing without one. */
export function useIsOffline() {
  const [isAway, setAway] = useState(isOffline);
  useEffect(() => watchConnection(() => setAway(isOffline())), []);
  useEffect(() => {
    if (!isAway) return;
    const looking = setInterval(() => setAway(isOffline()), LOOK_MS);
    return () => clearInterval(looking);
  }, [isAway]);
  return isAway;
}
