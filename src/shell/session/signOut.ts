import { backendServices } from '../../core/backend/backendClient';
import { clearOwnProfileRow } from '../../core/backend/ownProfileRow';
import { getStoredSession } from '../../core/backend/ownSession';
import { CACHE_PREFIX } from '../../core/store/browserStore';
import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { storage } from '../../core/store/storage';
import { runSignOutHandlers } from '../../core/store/userSession';
import { withSoftTimeout } from '../../core/withTimeout';
import { OfflineTickets } from '../../data/events/door/offlineTickets';
import { SavedSosDetails } from '../../data/people/emergencyContacts';
import { PanicMode } from '../../data/people/panicMode';
import { PresenceManager } from '../../data/people/presenceManager';
import { unsentThemeKey } from '../../theme/themeChoice';
import { promptStore } from '../../ui/overlay/prompts';
import { screenStack } from '../screens';
import { clearSession, markSigningOut } from './restoreSession';

/**
 * Removes a user's data from memory and from this device after the sign-out. Drafts stay under the user's own
 * key.
 */
export function clearUserData(userId: string) {
  screenStack.closeAll();
  promptStore.cancelAll();
  // These keys contain no user id, and the code that manages them may not have loaded.
  for (const name of [
    'yolv_search_history',
    '@zuzez_feed_cache_v2',
    'scout_events_v1',
    'zuzez_unanswered_sign_up',
  ])
    void storage.remove(name);
  void storage.removeAll(CACHE_PREFIX);
  void storage.removeAll('@zuzez_explore:');
  runSignOutHandlers();
  clearOwnProfileRow();
  void storage.removeAll(`@zuzez_convos_${userId}`);
  void storage.removeAll(`@zuzez_pings_${userId}`);
  void storage.removeAll(`@zuzez_crew_${userId}`);
  void storage.removeAll(`@zuzez_lift_${userId}`);
  void storage.removeAll(`sending:door ${userId}`);
  void storage.remove(unsentThemeKey(userId));
  void OfflineTickets.removeOthers(userId);
  void SavedSosDetails.remove(userId);
}

/** Ends the session on this device, even offline. Requests to the backend have a short timeout. */
export async function endSession(userId: string | null) {
  if (userId) {
    // Complete a pending "Disappear now" first, because nothing would retry it after the sign-out.
    if (await pendingPrivacyChange.isDisappearing(userId)) await withSoftTimeout(PanicMode.disappear(userId));
    await markSigningOut(userId);
    const log = import('../../core/backend/security').then(({ SecurityService }) =>
      SecurityService.logSecurityEvent(userId, 'AUTH_SIGNOUT'),
    );
    const phone = import('../../data/notifications/notificationService').then(({ NotificationService }) =>
      NotificationService.removePushToken(),
    );
    await withSoftTimeout(Promise.allSettled([PresenceManager.goOffline(userId), phone, log]));
  }
  // The client's `signOut()` clears the stored session when its response arrives. A late response would sign
  // out the next user.
  const session = await getStoredSession();
  if (session && session.user.id === userId)
    await withSoftTimeout(
      backendServices().then(({ auth }) => auth.admin.signOut(session.access_token, 'local')),
    );
  await clearSession(userId);
}
