import type { NetworkState } from './networkState';

/** Some browsers also say over what they are connected. */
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

/** Tells whether there is a connection, now and whenever that changes; answers its own end. */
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
