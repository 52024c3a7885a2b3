import AsyncStorage from '@react-native-async-storage/async-storage';
import * as SecureStore from 'expo-secure-store';
import { PLATFORM } from '../settings/platform';

/** What somebody answers under a notice of a locked iPhone is sent there and then, as theirs. */
const options = { keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK };

const INSTALLED_KEY = 'zuzez_installed';
let isFirstLaunch: Promise<boolean> | undefined;
const writtenKeys = new Set<string>();

/**
 * An iPhone keeps the keychain of a deleted app, and whoever installs it again may be somebody else. What can't be read
 * signs nobody out, nor does an Android phone that had to begin its storage anew.
 */
async function isFromPreviousInstall(key: string) {
  if (PLATFORM !== 'ios') return false;
  isFirstLaunch ??= AsyncStorage.getItem(INSTALLED_KEY).then(
    async (installedFlag) => {
      if (!installedFlag) await AsyncStorage.setItem(INSTALLED_KEY, '1').catch(() => {});
      return !installedFlag;
    },
    () => false,
  );
  return (await isFirstLaunch) && !writtenKeys.has(key);
}

async function read(key: string) {
  const value = await SecureStore.getItemAsync(key);
  if (!value || !(await isFromPreviousInstall(key))) return value;
  await SecureStore.deleteItemAsync(key);
  return null;
}

/** Every request asks for the sign-in, and cheap Android phones take long to open their keychain. */
const cachedValues = new Map<string, Promise<string | null>>();

/** Keeps the sign-in in the phone's own keychain. */
export const sessionStore = {
  getItem(key: string) {
    const pendingValue = cachedValues.get(key) ?? read(key);
    cachedValues.set(key, pendingValue);
    // It may be readable later.
    pendingValue.catch(() => cachedValues.get(key) === pendingValue && cachedValues.delete(key));
    return pendingValue;
  },
  async setItem(key: string, value: string) {
    writtenKeys.add(key);
    cachedValues.set(key, Promise.resolve(value));
    await isFromPreviousInstall(key);
    // Some Android phones have a broken keychain: there a sign-in lasts until the app ends.
    await SecureStore.setItemAsync(key, value, options).catch((error) => console.warn('No keychain:', error));
  },
  removeItem(key: string) {
    cachedValues.set(key, Promise.resolve(null));
    return SecureStore.deleteItemAsync(key);
  },
  /** Only browsers have a second tab. */
  watchRemoval(_key: string, _listener: () => void) {},
};
