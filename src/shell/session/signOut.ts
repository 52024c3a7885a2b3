import { backendServices } from '../../core/backend/backendClient';
import { forgetOwnRow } from '../../core/backend/ownRow';
import { keptSession } from '../../core/backend/ownSession';
import { COPIES } from '../../core/store/browserStore';
import { hiding } from '../../core/store/hiding';
import { forgetPerson } from '../../core/store/personal';
import { storage } from '../../core/store/storage';
import { soon } from '../../core/withTimeout';
import { KeptTickets } from '../../data/events/door/keptTickets';
import { KeptHelp } from '../../data/people/emergencyContacts';
import { PanicMode } from '../../data/people/panicMode';
import { PresenceManager } from '../../data/people/presenceManager';
import { unsavedKey } from '../../theme/choice';
import { questions } from '../../ui/overlay/ask';
import { openDoors } from '../doors';
import { forgetSession, noteLeaving } from './storedSession';

/** Empties what the app run and this device hold of a user who is gone; drafts stay under their own key. */
export function forgetUser(userId: string) {
  openDoors.closeAll();
  questions.dropAll();
  // Under nobody's id: the code that keeps these may not have come yet.
  for (const name of [
    'yolv_search_history',
    '@zuzez_feed_cache_v2',
    'scout_events_v1',
    'zuzez_unanswered_sign_up',
  ])
    void storage.remove(name);
  void storage.removeAll(COPIES);
  void storage.removeAll('@zuzez_explore:');
  forgetPerson();
  forgetOwnRow();
  void storage.removeAll(`@zuzez_convos_${userId}`);
  void storage.removeAll(`@zuzez_pings_${userId}`);
  void storage.removeAll(`@zuzez_crew_${userId}`);
  void storage.removeAll(`@zuzez_lift_${userId}`);
  void storage.removeAll(`sending:door ${userId}`);
  void storage.remove(unsavedKey(userId));
  void KeptTickets.dropOthers(userId);
  void KeptHelp.forget(userId);
}

/** Ends the sign-in on this device, also when the backend can't be told: it waits for no answer that doesn't come soon. */
export async function endSession(userId: string | null) {
  if (userId) {
    // Nobody repeats it after this.
    if (await hiding.isOn(userId)) await soon(PanicMode.disappear(userId));
    await noteLeaving(userId);
    const log = import('../../core/backend/security').then(({ SecurityService }) =>
      SecurityService.logSecurityEvent(userId, 'AUTH_SIGNOUT'),
    );
    const phone = import('../../data/notifications/notificationService').then(({ NotificationService }) =>
      NotificationService.leavePhone(),
    );
    await soon(Promise.allSettled([PresenceManager.goOffline(userId), phone, log]));
  }
  // The client's own sign-out clears this device with the answer: a late one would end the sign-in of whoever came next.
  const kept = await keptSession();
  if (kept && kept.user.id === userId)
    await soon(backendServices().then(({ auth }) => auth.admin.signOut(kept.access_token, 'local')));
  await forgetSession(userId);
}
