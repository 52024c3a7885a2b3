import type { NetworkState } from './networkState';

/** Some browsers also say over what they are connected. */
export async function readNetworkState(): Promise<NetworkState> {
  const { onLine, connection } = navigator as Navigator & { connection?: { type?: string } };
  return { isConnected: onLine, isInternetReachable: onLine, type: connection?.type ?? 'unknown' };
}
