import * as SecureStore from 'expo-secure-store';
import { AppState } from 'react-native';

/** Keeps the sign-in in the phone's own keychain. */
export const sessionStore = {
  getItem: (key: string) => SecureStore.getItemAsync(key),
  setItem: (key: string, value: string) => SecureStore.setItemAsync(key, value),
  removeItem: (key: string) => SecureStore.deleteItemAsync(key),
};

interface Refreshing {
  startAutoRefresh(): Promise<void>;
  stopAutoRefresh(): Promise<void>;
}

/** Timers sleep while the app is in the background, so the refresh starts afresh with every return. */
export function refreshInForeground(auth: Refreshing) {
  AppState.addEventListener('change', (state) => {
    void (state === 'active' ? auth.startAutoRefresh() : auth.stopAutoRefresh());
  });
}
