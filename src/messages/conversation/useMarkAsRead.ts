import { useEffect, useEffectEvent, useRef } from 'react';
import { MessageManager } from '../../data/messages/messageManager';
import { ownMessages } from '../../data/messages/ownMessages';
import type { DirectMessage } from '../../data/records';
import { dismissReadNotifications } from '../../device/push';
import { isViewingConversation, watchVisibleScreen } from '../../shell/visibleScreen';
import type { MessagePatch } from './useStoredMessages';

/** Marks received messages as read while the conversation is visible and the app is active. */
export function useMarkAsRead(
  userId: string,
  partnerId: string,
  rows: DirectMessage[],
  /** The list is loaded from the backend, not only from the cache. */
  isLoaded: boolean,
  onRead: (changes: MessagePatch[]) => void,
) {
  const isMarking = useRef(false);
  const markVisible = useEffectEvent(async () => {
    const unreadMessages = rows.filter(({ sender_id, read_at }) => sender_id === partnerId && !read_at);
    if (!isLoaded || !unreadMessages.length || isMarking.current || !isViewingConversation(partnerId)) return;
    isMarking.current = true;
    const isMarked = await MessageManager.markRead(partnerId, userId);
    isMarking.current = false;
    const read_at = new Date().toISOString();
    if (!isMarked) return;
    onRead(unreadMessages.map(({ id }) => ({ id, read_at })));
    dismissReadNotifications(({ type, sender_id }) => type === 'message' && sender_id === partnerId).catch(
      () => {},
    );
  });
  useEffect(() => void markVisible(), [rows, isLoaded]);
  useEffect(() => {
    const cleanups = [
      watchVisibleScreen(() => void markVisible()),
      // Retries a request that failed while offline.
      ownMessages.watch(userId, { onReturn: () => void markVisible() }),
    ];
    return () => {
      for (const end of cleanups) end();
    };
  }, [userId]);
}
