import AsyncStorage from '@react-native-async-storage/async-storage';
import { CACHE_PREFIX } from './browserStore';
import { createStorage } from './createStorage';

/** Stores preferences, caches, drafts and queues on this device. */
export const storage = createStorage({
  get: (key) => AsyncStorage.getItem(key),
  async set(key, value) {
    try {
      await AsyncStorage.setItem(key, value);
    } catch {
      // Android limits this storage to 6 MB.
      const names = await AsyncStorage.getAllKeys();
      await AsyncStorage.multiRemove(names.filter((name) => name.startsWith(CACHE_PREFIX)));
      await AsyncStorage.setItem(key, value);
    }
  },
  remove: (key) => AsyncStorage.removeItem(key),
  keys: async () => [...(await AsyncStorage.getAllKeys())],
});
