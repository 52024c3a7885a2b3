import { browserStore } from './browserStore';
import { createStorage } from './createStorage';

/** Stores preferences, caches, drafts and queues on this device. */
export const storage = createStorage(browserStore);
