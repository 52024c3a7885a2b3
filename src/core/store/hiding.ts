import { storage } from './storage';

const keyOf = (userId: string) => `zuzez_hiding:${userId}`;
/** Also where the device can't keep it. */
const now = new Set<string>();

/**
 * Who disappeared on this device, until the backend has confirmed it. Whatever tells where somebody is asks here
 * before it sends.
 */
export const hiding = {
  async begin(userId: string) {
    now.add(userId);
    await storage.set(keyOf(userId), String(Date.now()));
  },
  async end(userId: string) {
    now.delete(userId);
    await storage.remove(keyOf(userId));
  },
  isOn: async (userId: string) => now.has(userId) || (await storage.get(keyOf(userId))) !== null,
};
