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

async function read(key: string) {
  const kept = await SecureStore.getItemAsync(key);
  if (!kept || !(await isFormers(key))) return kept;
  await SecureStore.deleteItemAsync(key);
  return null;
}

/** Every request asks for the sign-in, and cheap Android phones take long to open their keychain. */
const known = new Map<string, Promise<string | null>>();

/** Keeps the sign-in in the phone's own keychain. */
export const sessionStore = {
  getItem(key: string) {
    const asked = known.get(key) ?? read(key);
    known.set(key, asked);
    // It may be readable later.
    asked.catch(() => known.get(key) === asked && known.delete(key));
    return asked;
  },
  async setItem(key: string, value: string) {
    written.add(key);
    known.set(key, Promise.resolve(value));
    await isFormers(key);
    // Some Android phones have a broken keychain: there a sign-in lasts until the app ends.
    await SecureStore.setItemAsync(key, value, options).catch((fault) => console.warn('No keychain:', fault));
  },
  removeItem(key: string) {
    known.set(key, Promise.resolve(null));
    return SecureStore.deleteItemAsync(key);
  },
  /** Only browsers have a second tab. */
  watchRemoval(_key: string, _listener: () => void) {},
};
