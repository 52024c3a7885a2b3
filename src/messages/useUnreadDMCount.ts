import { MessageManager } from '../data/messages/messageManager';
import { ownMessages } from '../data/messages/ownMessages';
import { useLiveRowCount } from './useLiveRowCount';

/** How many direct messages the signed-in person has not read. */
export const useUnreadDMCount = (isTabInFront?: boolean) =>
  useLiveRowCount(ownMessages, MessageManager.getUnreadCount, isTabInFront);
