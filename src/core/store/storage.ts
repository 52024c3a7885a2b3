import AsyncStorage from '@react-native-async-storage/async-storage';
import { COPIES } from './browserStore';
import { createStorage } from './storageOver';

/** Preferences, caches, drafts and queues on this device. */
export const storage = createStorage({
  get: (key) => AsyncStorage.getItem(key),
  async set(key, value) {
    try {
      await AsyncStorage.setItem(key, value);
    } catch {
      // Android gives an app 6 MB.
      const names = await AsyncStorage.getAllKeys();
      await AsyncStorage.multiRemove(names.filter((name) => name.startsWith(COPIES)));
      await AsyncStorage.setItem(key, value);
    }
  },
  remove: (key) => AsyncStorage.removeItem(key),
  keys: async () => [...(await AsyncStorage.getAllKeys())],
});
