import { NotificationService } from '../data/notifications/notificationService';
import { ownNotices } from '../data/notifications/ownNotices';
import { useLiveCount } from './useLiveCount';

/** How many notices the signed-in person has not read. */
export const useUnreadCount = (isTabInFront?: boolean) =>
  useLiveCount(ownNotices, NotificationService.getUnreadCount, isTabInFront);
