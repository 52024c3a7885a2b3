import { storage } from '../../core/store/storage';

const STORAGE_KEY = '@zuzez_has_signed_in';

let hasAccount = false;
void storage.get(STORAGE_KEY).then((value) => {
  hasAccount ||= value === '1';
});

/**
 * Remembers whether this device has ever had an account. If it hasn't, the sign-in sheet starts with the
 * sign-up.
 */
export const knownDevice = {
  remember() {
    hasAccount = true;
    void storage.set(STORAGE_KEY, '1');
  },
  hasAccount: () => hasAccount,
};
