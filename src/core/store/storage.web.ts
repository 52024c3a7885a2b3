import { browserStore } from './browserStore';
import { createStorage } from './storageOver';

/** Preferences, caches, drafts and queues on this device. */
export const storage = createStorage(browserStore);
