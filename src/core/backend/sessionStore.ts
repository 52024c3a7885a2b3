import * as SecureStore from 'expo-secure-store';

/** What somebody answers under a notice of a locked iPhone is sent there and then, as theirs. */
const options = { keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK };

/** Keeps the sign-in in the phone's own keychain. */
export const sessionStore = {
  getItem: (key: string) => SecureStore.getItemAsync(key),
  setItem: (key: string, value: string) => SecureStore.setItemAsync(key, value, options),
  removeItem: (key: string) => SecureStore.deleteItemAsync(key),
};
