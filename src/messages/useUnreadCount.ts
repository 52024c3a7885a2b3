/*
 * Connects notification rows and their unread count to `useLiveRowCount`, which recounts after
 * changes and recovered failures.
 */
import { NotificationService } from '../data/notifications/notificationService';
import { ownNotifications } from '../data/notifications/ownNotifications';
import { useLiveRowCount } from './useLiveRowCount';

export const useUnreadCount = (isTabInFront?: boolean) =>
  useLiveRowCount(ownNotifications, NotificationService.getUnreadCount, isTabInFront);
