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
        isWifi: false,
        isCellular: false,
      };
    }
  },

  isMetered: async () => (await NetworkMonitor.getState()).isCellular,
};
