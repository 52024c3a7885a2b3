import { useEffect, useEffectEvent } from 'react';
import { watchConnection } from './networkState';

/** Runs when there is a connection again, and once at the start. */
export function useBackOnline(run: () => void) {
  const onConnection = useEffectEvent((isConnected: boolean) => {
    if (isConnected) run();
  });
  useEffect(() => watchConnection((isConnected) => onConnection(isConnected)), []);
}
