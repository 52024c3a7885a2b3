import { backendClient, backendServices, isAccountErased } from '../../core/backend/backendClient';
import { getStoredSession } from '../../core/backend/ownSession';
import { callRead, writeWithRetry } from '../../core/backend/requests';
import { SecurityService } from '../../core/backend/security';
import { storage } from '../../core/store/storage';
import { clearUnsentFiles } from '../../device/files/unsentFiles';
import { clearPendingCheckins } from '../events/door/checkinQueue';
import { invalidate } from '../kit/invalidate';

/** How long an account waits to be erased when that is not done at once. */
export const DELETION_GRACE_DAYS = 7;

/** The backend erases at once for whoever signed in on this device as lately as this. */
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
  callRead('AccountEnd', () =>
    backendClient.rpc('my_profile').select('id, deletion_requested_at').eq('id', userId).maybeSingle(),
  );

export const AccountDeletion = {
  isAtOnce: ({ last_sign_in_at }: { last_sign_in_at?: string }) =>
    Date.now() - Date.parse(last_sign_in_at ?? '') < RECENT_SIGN_IN_MS,

  /**
   * "waiting": hidden, and erased some days later. Null when not even that was recorded. Who was promised those days keeps
   * them, though the backend may have seen a later sign-in on another device.
   */
  async begin(userId: string, isAtOnce: boolean): Promise<'erased' | 'waiting' | null> {
    // Kept for the last question: a sign-in that has ended leaves this device on the way.
    const token = (await getStoredSession())?.access_token;
    if (isAtOnce && (await deleteAccountNow())) return 'erased';
    if (await SecurityService.requestAccountDeletion(userId)) return 'waiting';
    // It arrived, and only the answers were lost.
    if ((await readDeletionRequest(userId))?.deletion_requested_at) return 'waiting';
    return token && (await isAccountErased(token)) ? 'erased' : null;
  },

  /** Everything is as it was, except for the bookings that were called off. */
  async keep(userId: string): Promise<boolean> {
    const cancelDeletion = () => backendClient.rpc('keep_account', { p_user_id: userId });
    const isKept =
      (await writeWithRetry('AccountEnd.keep', cancelDeletion)) ||
      (await readDeletionRequest(userId))?.deletion_requested_at === null;
    // What was read since they signed in had none of it.
    if (isKept) {
      invalidate('event', {});
      invalidate('ownEvents');
    }
    return isKept;
  },

  /** Drafts, caches and whatever else this device keeps under the person's id. */
  async forgetOnDevice(userId: string) {
    // Forms that were open keep their draft as they close.
    await new Promise((resolve) => setTimeout(resolve, FORM_CLOSE_DELAY_MS));
    const keys = await storage.keys();
    await Promise.all(keys.filter((key) => key.includes(userId)).map((key) => storage.remove(key)));
    await clearPendingCheckins(userId);
    await clearUnsentFiles(userId).catch(() => {});
  },
};
