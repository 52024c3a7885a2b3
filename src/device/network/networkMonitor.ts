import { readNetworkState } from './networkState';

export const NetworkMonitor = {
  /** Returns the connection state. A failed check counts as online. */
  async getState() {
    try {
      const state = await readNetworkState();
      return { ...state, isWifi: state.type === 'wifi', isCellular: state.type === 'cellular' };
    } catch {
      return {
        isConnected: true,
        isInternetReachable: true,
        type: 'UNKNOWN',
        savesData: false,
        isWifi: false,
        isCellular: false,
      };
    }
  },

  /**
   * Returns whether the connection may cost money. False if the browser doesn't report it (Safari, Firefox,
   * desktop Chrome).
   */
  async isMetered() {
    const { isCellular, savesData } = await NetworkMonitor.getState();
    return isCellular || !!savesData;
  },

  /** Returns whether the connection certainly costs nothing. */
  async isUnmetered() {
    const { isWifi, type, savesData } = await NetworkMonitor.getState();
    return (isWifi || type === 'ethernet') && !savesData;
  },
};
