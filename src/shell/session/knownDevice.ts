import { storage } from '../../core/store/storage';

const STORAGE_KEY = '@zuzez_has_signed_in';

let hasAccount = false;
void storage.get(STORAGE_KEY).then((value) => {
  hasAccount ||= value === '1';
});

/** Whether an account was ever made or signed in on this device: without one, a guest is offered the sign-up first. */
export const knownDevice = {
  remember() {
    hasAccount = true;
    void storage.set(STORAGE_KEY, '1');
  },
  hasAccount: () => hasAccount,
};
