import { useEffect, useEffectEvent } from 'react';
import { AppState } from 'react-native';
import { shortBreak } from '../../core/backend/backAgain';
import { isOffline, whenBack } from './connection';

/** Runs when there is a connection or the backend again, when the app is in front again, and once at the start. */
export function useBackOnline(run: () => void) {
  const onBack = useEffectEvent(run);
  useEffect(() => {
    const look = () => {
      if (!isOffline()) onBack();
    };
    look();
    const endConnection = whenBack(() => onBack());
    const endBreaks = shortBreak.watch(() => onBack());
    const returns = AppState.addEventListener('change', (state) => state === 'active' && look());
    return () => {
      endConnection();
      endBreaks();
      returns.remove();
    };
  }, []);
}
