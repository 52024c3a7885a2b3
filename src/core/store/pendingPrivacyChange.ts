import { storage } from './storage';

const keyOf = (userId: string) => `zuzez_hiding:${userId}`;
/** Also where the device can't keep it. */
const now = new Set<string>();
/** Who has chosen here to go by an alias, or not to be seen, and the backend doesn't know. */
const unsentChoices = new Set<string>();

/**
 * Who disappeared on this device, until the backend has confirmed it. Whatever tells where somebody is asks here
 * before it sends.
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

  /** For a choice of Ghost or Incognito that is on its way; answers what to call once the backend has it. */
  trackSwitch(userId: string) {
    unsentChoices.add(userId);
    return () => void unsentChoices.delete(userId);
  },
  /** Whether the backend would still name somebody who hides here: what leaves by itself waits until then. */
  isPending: async (userId: string) => unsentChoices.has(userId) || pendingPrivacyChange.isOn(userId),
};
