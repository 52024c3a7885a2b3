import { storage } from '../../core/store/storage';

const KEY = '@zuzez_has_signed_in';

/** Whether an account was ever signed in on this device: without one, a guest is offered the sign-up first. */
export const knownDevice = {
  remember: () => void storage.set(KEY, '1'),
  hasSignedIn: async () => (await storage.get(KEY)) === '1',
};
