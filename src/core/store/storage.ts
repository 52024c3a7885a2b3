import AsyncStorage from '@react-native-async-storage/async-storage';
import { createStorage } from './storageOver';

/** Preferences, caches, drafts and queues on this device. */
export const storage = createStorage({
  get: (key) => AsyncStorage.getItem(key),
  set: (key, value) => AsyncStorage.setItem(key, value),
  remove: (key) => AsyncStorage.removeItem(key),
  keys: async () => [...(await AsyncStorage.getAllKeys())],
});
