import { storage } from './storage';

const keyOf = (userId: string) => `zuzez_hiding:${userId}`;
/** Users with an unconfirmed "Disappear now", in case the device can't store it. */
const now = new Set<string>();
/**
 * Users who have switched to Ghost or Incognito on this device, but whose switch the backend hasn't
 * confirmed.
 */
const usersWithUnsentSwitch = new Set<string>();

/**
 * Tracks privacy changes that the backend hasn't confirmed yet: "Disappear now" and switches to Ghost or
 * Incognito. Check them before sending anything that reveals a location.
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
  isDisappearing: async (userId: string) => now.has(userId) || (await storage.get(keyOf(userId))) !== null,

  /** Registers a switch to Ghost or Incognito. Call the returned function once the backend has stored it. */
  trackSwitch(userId: string) {
    usersWithUnsentSwitch.add(userId);
    return () => void usersWithUnsentSwitch.delete(userId);
  },
  /**
   * Returns whether the backend may still show the user's name although they have hidden it on this device.
   * Automatic requests must wait until it returns false.
   */
  isPending: async (userId: string) =>
    usersWithUnsentSwitch.has(userId) || pendingPrivacyChange.isDisappearing(userId),
};
