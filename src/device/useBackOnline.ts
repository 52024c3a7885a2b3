import { useEffect, useEffectEvent } from 'react';
import { backAgain } from '../core/backend/backAgain';
import { watchConnection } from './networkState';

/** Runs when there is a connection or the backend again, and once at the start. */
export function useBackOnline(run: () => void) {
  const onConnection = useEffectEvent((isConnected: boolean) => {
    if (isConnected) run();
  });
  useEffect(() => {
    const ends = [
      watchConnection((isConnected) => onConnection(isConnected)),
      backAgain.watch(() => onConnection(true)),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, []);
}
