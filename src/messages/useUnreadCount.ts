import { NotificationService } from '../data/notifications/notificationService';
import { ownNotifications } from '../data/notifications/ownNotifications';
import { useLiveRowCount } from './useLiveRowCount';

/** How many notices the signed-in person has not read. */
export const useUnreadCount = (isTabInFront?: boolean) =>
  useLiveRowCount(ownNotifications, NotificationService.getUnreadCount, isTabInFront);
