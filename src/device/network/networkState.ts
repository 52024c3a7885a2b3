import NetInfo from '@react-native-community/netinfo';

export interface NetworkState {
  isConnected: boolean | null;
  isInternetReachable: boolean | null;
  type: string;
  /** The user has asked the browser to save data. */
  savesData?: boolean;
}

export async function readNetworkState(): Promise<NetworkState> {
  const { isConnected, isInternetReachable, type } = await NetInfo.fetch();
  return { isConnected, isInternetReachable, type };
}

/** Tells whether there is a connection, now and whenever that changes; answers its own end. */
export const watchConnection = (onChange: (isConnected: boolean) => void): (() => void) =>
  NetInfo.addEventListener(({ isConnected, isInternetReachable }) =>
    onChange(isConnected !== false && isInternetReachable !== false),
  );
