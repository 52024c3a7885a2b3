import { useEffect, useState } from 'react';
import { isOffline } from './connection';
import { watchConnection } from './networkState';

const POLL_INTERVAL_MS = 2000;

/** Returns whether the device is offline, for buttons that need a connection. */
export function useIsOffline() {
  const [isDisconnected, setDisconnected] = useState(isOffline);
  useEffect(() => watchConnection(() => setDisconnected(isOffline())), []);
  useEffect(() => {
    if (!isDisconnected) return;
    const timer = setInterval(() => setDisconnected(isOffline()), POLL_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [isDisconnected]);
  return isDisconnected;
}
