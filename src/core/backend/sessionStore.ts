import AsyncStorage from '@react-native-async-storage/async-storage';
import * as SecureStore from 'expo-secure-store';
import { PLATFORM } from '../settings/platform';

/** What somebody answers under a notice of a locked iPhone is sent there and then, as theirs. */
const options = { keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK };

const INSTALLED = 'zuzez_installed';
let atFirstStart: Promise<boolean> | undefined;
const written = new Set<string>();

/**
 * An iPhone keeps the keychain of a deleted app, and whoever installs it again may be somebody else. What can't be read
 * signs nobody out, nor does an Android phone that had to begin its storage anew.
 */
async function isFormers(key: string) {
  if (PLATFORM !== 'ios') return false;
  atFirstStart ??= AsyncStorage.getItem(INSTALLED).then(
    async (known) => {
      if (!known) await AsyncStorage.setItem(INSTALLED, '1').catch(() => {});
      return !known;
    },
    () => false,
  );
  return (await atFirstStart) && !written.has(key);
}

/** Keeps the sign-in in the phone's own keychain. */
export const sessionStore = {
  async getItem(key: string) {
    const kept = await SecureStore.getItemAsync(key);
    if (!kept || !(await isFormers(key))) return kept;
    await SecureStore.deleteItemAsync(key);
    return null;
  },
  async setItem(key: string, value: string) {
    written.add(key);
    await isFormers(key);
    await SecureStore.setItemAsync(key, value, options);
  },
  removeItem: (key: string) => SecureStore.deleteItemAsync(key),
};
