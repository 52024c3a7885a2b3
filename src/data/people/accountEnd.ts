import { backendClient, backendServices, isErased } from '../../core/backend/backendClient';
import { keptSession } from '../../core/backend/ownSession';
import { callRead, writeTwice } from '../../core/backend/requests';
import { SecurityService } from '../../core/backend/security';
import { storage } from '../../core/store/storage';
import { forgetFilesOf } from '../../device/files/keptFiles';
import { dropWaitingCheckins } from '../events/door/checkinQueue';
import { outdated } from '../kit/outdated';

/** How long an account waits to be erased when that is not done at once. */
export const REGRET_DAYS = 7;

/** The backend erases at once for whoever signed in on this device as lately as this. */
const RECENT_MS = 600_000;

const CLOSING_MS = 500;

async function erase(): Promise<boolean> {
  try {
    const { data, error } = await (await backendServices()).functions.invoke('delete-account');
    return !error && data?.deleted === true;
  } catch {
    return false;
  }
}

const readEnd = (userId: string) =>
  callRead('AccountEnd', () =>
    backendClient.rpc('my_profile').select('id, deletion_requested_at').eq('id', userId).maybeSingle(),
  );

export const AccountEnd = {
  isAtOnce: ({ last_sign_in_at }: { last_sign_in_at?: string }) =>
    Date.now() - Date.parse(last_sign_in_at ?? '') < RECENT_MS,

  /**
   * "waiting": hidden, and erased some days later. Null when not even that was recorded. Who was promised those days keeps
   * them, though the backend may have seen a later sign-in on another device.
   */
  async begin(userId: string, isAtOnce: boolean): Promise<'erased' | 'waiting' | null> {
    // Kept for the last question: a sign-in that has ended leaves this device on the way.
    const token = (await keptSession())?.access_token;
    if (isAtOnce && (await erase())) return 'erased';
    if (await SecurityService.requestAccountDeletion(userId)) return 'waiting';
    // It arrived, and only the answers were lost.
    if ((await readEnd(userId))?.deletion_requested_at) return 'waiting';
    return token && (await isErased(token)) ? 'erased' : null;
  },

  /** Everything is as it was, except for the bookings that were called off. */
  async keep(userId: string): Promise<boolean> {
    const keep = () => backendClient.rpc('keep_account', { p_user_id: userId });
    const isKept =
      (await writeTwice('AccountEnd.keep', keep)) || (await readEnd(userId))?.deletion_requested_at === null;
    // What was read since they signed in had none of it.
    if (isKept) {
      outdated('event', {});
      outdated('ownEvents');
    }
    return isKept;
  },

  /** Drafts, caches and whatever else this device keeps under the person's id. */
  async forgetOnDevice(userId: string) {
    // Forms that were open keep their draft as they close.
    await new Promise((resolve) => setTimeout(resolve, CLOSING_MS));
    const keys = await storage.keys();
    await Promise.all(keys.filter((key) => key.includes(userId)).map((key) => storage.remove(key)));
    await dropWaitingCheckins(userId);
    await forgetFilesOf(userId).catch(() => {});
  },
};
