import type { NetworkState } from './networkState';

/** Reads the browser's connection state. Only some browsers report the connection type. */
export async function readNetworkState(): Promise<NetworkState> {
  const { onLine, connection } = navigator as Navigator & {
    connection?: { type?: string; saveData?: boolean };
  };
  return {
    isConnected: onLine,
    isInternetReachable: onLine,
    type: connection?.type ?? 'unknown',
    savesData: connection?.saveData,
  };
}

/** Reports whether there is a connection, now and on every change. Returns an unsubscribe function. */
export function watchConnection(onChange: (isConnected: boolean) => void): () => void {
  if (typeof window === 'undefined') return () => {};
  const report = () => onChange(navigator.onLine);
  window.addEventListener('online', report);
  window.addEventListener('offline', report);
  report();
  return () => {
    window.removeEventListener('online', report);
    window.removeEventListener('offline', report);
  };
}
