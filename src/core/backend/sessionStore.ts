import * as SecureStore from 'expo-secure-store';

/** Keeps the sign-in in the phone's own keychain. */
export const sessionStore = {
  getItem: (key: string) => SecureStore.getItemAsync(key),
  setItem: (key: string, value: string) => SecureStore.setItemAsync(key, value),
  removeItem: (key: string) => SecureStore.deleteItemAsync(key),
};
