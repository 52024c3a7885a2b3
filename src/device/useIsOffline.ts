import { useEffect, useState } from 'react';
import { isOffline } from './connection';
import { watchConnection } from './networkState';

/** Whether the device says that it has no connection, for buttons that can do nothing without one. */
export function useIsOffline() {
  const [isAway, setAway] = useState(isOffline);
  useEffect(() => watchConnection((isConnected) => setAway(!isConnected)), []);
  return isAway;
}
