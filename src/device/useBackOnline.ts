import { useEffect, useEffectEvent } from 'react';
import { isOffline, whenBack } from './connection';

/** Runs when there is a connection or the backend again, and once at the start. */
export function useBackOnline(run: () => void) {
  const onBack = useEffectEvent(run);
  useEffect(() => {
    if (!isOffline()) onBack();
    return whenBack(() => onBack());
  }, []);
}
