/*
 * Connects message rows and their unread count to `useLiveRowCount`, which handles recounting and
 * signed-out users.
 */
import { MessageManager } from '../data/messages/messageManager';
import { ownMessages } from '../data/messages/ownMessages';
import { useLiveRowCount } from './useLiveRowCount';

export const useUnreadDMCount = (isTabInFront?: boolean) =>
  useLiveRowCount(ownMessages, MessageManager.getUnreadCount, isTabInFront);
