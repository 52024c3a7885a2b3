import { useEffect, useEffectEvent, useRef } from 'react';
import { MessageManager } from '../../data/messages/messageManager';
import { ownMessages } from '../../data/messages/ownMessages';
import type { DirectMessage } from '../../data/records';
import { clearRead } from '../../device/push';
import { isConversationInFront, watchFront } from '../../shell/inFront';
import type { Change } from './useStoredMessages';

/** What came counts as read once somebody looks at it: the conversation in front, the app in sight. */
export function useReadMarks(
  userId: string,
  partnerId: string,
  rows: DirectMessage[],
  /** What is shown is all there is, not only what was known before. */
  isWhole: boolean,
  onRead: (changes: Change[]) => void,
) {
  const isMarking = useRef(false);
  const look = useEffectEvent(async () => {
    const news = rows.filter(({ sender_id, read_at }) => sender_id === partnerId && !read_at);
    if (!isWhole || !news.length || isMarking.current || !isConversationInFront(partnerId)) return;
    isMarking.current = true;
    const isMarked = await MessageManager.markRead(partnerId, userId);
    isMarking.current = false;
    const read_at = new Date().toISOString();
    if (!isMarked) return;
    onRead(news.map(({ id }) => ({ id, read_at })));
    clearRead(({ type, sender_id }) => type === 'message' && sender_id === partnerId).catch(() => {});
  });
  useEffect(() => void look(), [rows, isWhole]);
  useEffect(() => {
    const ends = [
      watchFront(() => void look()),
      // A mark that was lost with the connection.
      ownMessages.watch(userId, { onReturn: () => void look() }),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [userId]);
}
