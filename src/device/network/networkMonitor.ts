import { readNetworkState } from './networkState';

export const NetworkMonitor = {
  /** A check that fails never reads as offline. */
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

  /** Whether data costs money. False where the browser doesn't tell (Safari, Firefox, and Chrome on computers). */
  async isMetered() {
    const { isCellular, savesData } = await NetworkMonitor.getState();
    return isCellular || !!savesData;
  },

  /** Whether data surely costs nothing. */
  async isUnmetered() {
    const { isWifi, type, savesData } = await NetworkMonitor.getState();
    return (isWifi || type === 'ethernet') && !savesData;
  },
};
