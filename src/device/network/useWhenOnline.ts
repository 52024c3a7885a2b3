import { useEffect, useEffectEvent } from 'react';
import { AppState } from 'react-native';
import { requestsRecovered } from '../../core/backend/connectionSignals';
import { isOffline, onReconnect } from './connection';

/**
 * Runs the callback while online: on mount, when the connection or backend is available again, and when the
 * app returns to the foreground.
 */
export function useWhenOnline(callback: () => void) {
  const runLatest = useEffectEvent(callback);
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
