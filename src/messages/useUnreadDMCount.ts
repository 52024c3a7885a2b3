import { useEffect, useEffectEvent, useState } from 'react';
import { MessageManager } from '../data/messages/messageManager';
import { useAuth } from '../shell/session/useAuth';

/**
 * How many direct messages the signed-in person has not read; 0 for a guest. `onRise` is called when
 * there are more than before.
 */
export function useUnreadDMCount(onRise?: () => void): number {
  const userId = useAuth().user?.id ?? null;
  const [counted, setCounted] = useState({ userId, count: 0 });
  const rise = useEffectEvent(() => onRise?.());

  useEffect(() => {
    if (!userId) return;
    let last: number | null = null;
    let ended = false;
    const put = (count: number) => {
      last = count;
      setCounted({ userId, count });
    };
    void MessageManager.getUnreadCount(userId).then((count) => {
      if (count !== undefined && last === null && !ended) put(count);
    });
    const close = MessageManager.subscribeUnreadCount(userId, (count) => {
      if (last !== null && count > last) rise();
      put(count);
    });
    return () => {
      ended = true;
      close();
    };
  }, [userId]);
  return counted.userId === userId ? counted.count : 0;
}
