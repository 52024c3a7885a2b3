import { browserStore } from './browserStore';
import { createStorage } from './createStorage';

/** Preferences, caches, drafts and queues on this device. */
export const storage = createStorage(browserStore);
