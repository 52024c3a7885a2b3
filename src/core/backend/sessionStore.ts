import AsyncStorage from '@react-native-async-storage/async-storage';
import * as SecureStore from 'expo-secure-store';
import { PLATFORM } from '../settings/platform';

/** iOS: replies from a notification are sent while the phone is locked, and need the session. */
const options = { keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK };

const INSTALLED_KEY = 'zuzez_installed';
let isFirstLaunch: Promise<boolean> | undefined;
const writtenKeys = new Set<string>();

/**
 * Returns whether the value is from a previous install. iOS keeps the keychain of a deleted app, and the next
 * install may belong to another user.
 *
 * Android deletes the keychain with the app, but may lose `INSTALLED_KEY` alone.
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

/** Every request needs the session, and reading the keychain is slow on cheap Android phones. */
const cachedValues = new Map<string, Promise<string | null>>();

/** Stores the session in the phone's keychain. */
export const sessionStore = {
  getItem(key: string) {
    const pendingValue = cachedValues.get(key) ?? read(key);
    cachedValues.set(key, pendingValue);
    // Don't cache a failed read: it may succeed later.
    pendingValue.catch(() => cachedValues.get(key) === pendingValue && cachedValues.delete(key));
    return pendingValue;
  },
  async setItem(key: string, value: string) {
    writtenKeys.add(key);
    cachedValues.set(key, Promise.resolve(value));
    await isFromPreviousInstall(key);
    // Some Android phones have a broken keychain. There, the session lasts until the app is closed.
    await SecureStore.setItemAsync(key, value, options).catch((error) => console.warn('No keychain:', error));
  },
  removeItem(key: string) {
    cachedValues.set(key, Promise.resolve(null));
    return SecureStore.deleteItemAsync(key);
  },
  /** Only browsers have several tabs. */
  watchRemoval(_key: string, _listener: () => void) {},
};
