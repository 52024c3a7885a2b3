import { backendClient, backendServices, isAccountErased } from '../../core/backend/backendClient';
import { getStoredSession } from '../../core/backend/ownSession';
import { callRead, callWrite } from '../../core/backend/requests';
import { SecurityService } from '../../core/backend/security';
import { storage } from '../../core/store/storage';
import { clearUnsentFiles } from '../../device/files/unsentFiles';
import { clearPendingCheckins } from '../events/door/checkinQueue';
import { invalidate } from '../kit/invalidate';

/** Days until a requested deletion is carried out, if it isn't done at once. */
export const DELETION_GRACE_DAYS = 7;

/** The backend deletes an account at once if the user signed in on this device within this time. */
const RECENT_SIGN_IN_MS = 600_000;

const FORM_CLOSE_DELAY_MS = 500;

async function deleteAccountNow(): Promise<boolean> {
  try {
    const { data, error } = await (await backendServices()).functions.invoke('delete-account');
    return !error && data?.deleted === true;
  } catch {
    return false;
  }
}

const readDeletionRequest = (userId: string) =>
  callRead('AccountDeletion', () =>
    backendClient.rpc('my_profile').select('id, deletion_requested_at').eq('id', userId).maybeSingle(),
  );

export const AccountDeletion = {
  isImmediate: ({ last_sign_in_at }: { last_sign_in_at?: string }) =>
    Date.now() - Date.parse(last_sign_in_at ?? '') < RECENT_SIGN_IN_MS,

  /**
   * Requests the deletion. Returns "waiting" if the account is hidden now and deleted some days later, null
   * if the request failed. `isImmediate` must match what the user was shown, even after a later sign-in on
   * another device.
   */
  async request(userId: string, isImmediate: boolean): Promise<'erased' | 'waiting' | null> {
    // Get the token now: if the session has ended, a request may remove it from the device.
    const token = (await getStoredSession())?.access_token;
    if (isImmediate && (await deleteAccountNow())) return 'erased';
    if (await SecurityService.requestAccountDeletion(userId)) return 'waiting';
    // The request may have been stored with its response lost.
    if ((await readDeletionRequest(userId))?.deletion_requested_at) return 'waiting';
    return token && (await isAccountErased(token)) ? 'erased' : null;
  },

  /** Cancels the deletion. Only cancelled bookings aren't restored. */
  async cancel(userId: string): Promise<boolean> {
    const cancelDeletion = () => backendClient.rpc('keep_account', { p_user_id: userId });
    const isRestored =
      (await callWrite('AccountDeletion.cancel', cancelDeletion)) ||
      (await readDeletionRequest(userId))?.deletion_requested_at === null;
    // Data read since the sign-in doesn't include the restored content.
    if (isRestored) {
      invalidate('event', {});
      invalidate('ownEvents');
    }
    return isRestored;
  },

  /** Removes all data with the user's ID from the device, such as drafts and caches. */
  async clearDeviceData(userId: string) {
    // Wait for open forms, which save their drafts when they close.
    await new Promise((resolve) => setTimeout(resolve, FORM_CLOSE_DELAY_MS));
    const keys = await storage.keys();
    await Promise.all(keys.filter((key) => key.includes(userId)).map((key) => storage.remove(key)));
    await clearPendingCheckins(userId);
    await clearUnsentFiles(userId).catch(() => {});
  },
};
