import { useEffect, useEffectEvent } from 'react';
import { AppState } from 'react-native';
import { requestsRecovered } from '../../core/backend/connectionSignals';
import { isOffline, onReconnect } from './connection';

/** Runs when there is a connection or the backend again, when the app is in front again, and once at the start. */
export function useWhenOnline(run: () => void) {
  const runLatest = useEffectEvent(run);
  useEffect(() => {
    const runIfOnline = () => {
      if (!isOffline()) runLatest();
    };
    runIfOnline();
    const unsubscribeReconnect = onReconnect(() => runLatest());
    const unsubscribeRecovery = requestsRecovered.watch(() => runLatest());
    const appStateListener = AppState.addEventListener(
      'change',
      (state) => state === 'active' && runIfOnline(),
    );
    return () => {
      unsubscribeReconnect();
      unsubscribeRecovery();
      appStateListener.remove();
    };
  }, []);
}
