import { storage } from './storage';

const keyOf = (userId: string) => `zuzez_hiding:${userId}`;
/** Copy of the stored flags in memory, in case the device can't store them. */
const now = new Set<string>();
/** Users who have switched to Ghost or Incognito on this device, while the backend doesn't know yet. */
const usersWithUnsentSwitch = new Set<string>();

/**
 * Users who have hidden themselves on this device, until the backend confirms it. Check this before sending
 * anything that reveals a location.
 */
export const pendingPrivacyChange = {
  async begin(userId: string) {
    now.add(userId);
    await storage.set(keyOf(userId), String(Date.now()));
  },
  async end(userId: string) {
    now.delete(userId);
    await storage.remove(keyOf(userId));
  },
  isOn: async (userId: string) => now.has(userId) || (await storage.get(keyOf(userId))) !== null,

  /** Registers a switch to Ghost or Incognito. Call the returned function once the backend has stored it. */
  trackSwitch(userId: string) {
    usersWithUnsentSwitch.add(userId);
    return () => void usersWithUnsentSwitch.delete(userId);
  },
  /**
   * Returns whether the backend may still show the name of a user who has hidden here. Automatic requests
   * wait until then.
   */
  isPending: async (userId: string) => usersWithUnsentSwitch.has(userId) || pendingPrivacyChange.isOn(userId),
};
