/*
 * Asks NetInfo once for the current connection and keeps three fields; null means the platform
 * doesn't know yet.
 */
import NetInfo from '@react-native-community/netinfo';

export interface NetworkState {
  isConnected: boolean | null;
  isInternetReachable: boolean | null;
  type: string;
}

export async function readNetworkState(): Promise<NetworkState> {
  const { isConnected, isInternetReachable, type } = await NetInfo.fetch();
  return { isConnected, isInternetReachable, type };
}
