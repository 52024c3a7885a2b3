import NetInfo from '@react-native-community/netinfo';

export interface NetworkState {
  isConnected: boolean | null;
  isInternetReachable: boolean | null;
  type: string;
  /** The browser's data saver is on. */
  savesData?: boolean;
}

export async function readNetworkState(): Promise<NetworkState> {
  const { isConnected, isInternetReachable, type } = await NetInfo.fetch();
  return { isConnected, isInternetReachable, type };
}

/** Reports whether there is a connection, now and on every change. Returns an unsubscribe function. */
export const watchConnection = (onChange: (isConnected: boolean) => void): (() => void) =>
  NetInfo.addEventListener(({ isConnected, isInternetReachable }) =>
    onChange(isConnected !== false && isInternetReachable !== false),
  );
