import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import { VibeEquityLedger } from '../../economy/vibeEquityLedger';
import { NotificationService } from '../../notifications/notificationService';
import { refreshDeepProfile } from '../../ranking/refreshDeepProfile';

/**
 * Rewards a stored Touch Down and notifies the host. The backend counts each one once, however often this is
 * called.
 */
export async function rewardTouchDown(eventId: string, userId: string) {
  await callRead('rewardTouchDown', () =>
    backendClient.rpc('increment_profile_score', { uid: userId, amount: 8 }),
  );
  void VibeEquityLedger.mintEquity(userId, 'PHYSICAL_CHECKIN');
  void NotificationService.send('checkin', eventId);
  void refreshDeepProfile(userId);
}
