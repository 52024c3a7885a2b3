import { MessageManager } from '../data/messages/messageManager';
import { ownMessages } from '../data/messages/ownMessages';
import { useLiveCount } from './useLiveCount';

/** How many direct messages the signed-in person has not read. */
export const useUnreadDMCount = (isTabInFront?: boolean) =>
  useLiveCount(ownMessages, MessageManager.getUnreadCount, isTabInFront);
