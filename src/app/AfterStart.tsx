import { useEffect, useEffectEvent } from 'react';
import { useClosedPages } from '../eventkit/useClosedPages';
import { useLiveNumbers } from '../eventkit/useLiveNumbers';
import { useOwnBlocks } from '../eventkit/useOwnBlocks';
import { useUnreadCount } from '../messages/useUnreadCount';
import { useUnreadDMCount } from '../messages/useUnreadDMCount';
import { openConversation } from '../shell/doors';
import { isLinkId } from '../shell/links/readLink';
import { useHomeShortcuts } from '../shell/links/useHomeShortcuts';
import { useInvitation } from '../shell/links/useInvitation';
import { partnerIn, partOf } from '../shell/push/tapped';
import { useNotifications } from '../shell/push/useNotifications';
import { usePushAnswers } from '../shell/push/usePushAnswers';
import { useAuth } from '../shell/session/useAuth';
import { useStartUp } from '../shell/start/useStartUp';
import { useStreak } from '../shell/start/useStreak';
import type { Unread } from '../shell/TabIcon';
import { useWelcome } from '../shell/tutorials/useWelcome';
import type { Navigation } from '../shell/useNavigation';
import { useOutboxes } from './useOutboxes';
import { useOwnDevices } from './useOwnDevices';

interface AfterStartProps {
  navigation: Navigation;
  /** An event of a link is seen first; what the tabs need can wait. */
  isAlone: boolean;
  onUnread: (unread: Unread) => void;
}

async function keepReply(userId: string, recipientId: string, reply: { id: string; body: string }) {
  const { post, setAside } = await import('../messages/conversation/outbox');
  return {
    letGo: setAside(userId, recipientId, reply),
    sendLater: () => post(userId, recipientId, reply),
  };
}

/** Whoever answers a message under its notice doesn't unlock the app for it. */
export function LockedAnswers() {
  usePushAnswers({ keepReply });
  return null;
}

/** What the app does by itself while it is open. The first screen needs none of it, so its code comes afterwards. */
export default function AfterStart({ navigation, isAlone, onUnread }: AfterStartProps) {
  const { user } = useAuth();
  useStartUp(isAlone);
  useWelcome(isAlone || !!navigation.targetEvent);
  useStreak(navigation.tab);
  useOutboxes();
  useOwnDevices();
  useLiveNumbers();
  useOwnBlocks();
  useClosedPages();
  useInvitation(navigation);
  useHomeShortcuts(navigation);
  useNotifications({
    isFeedShown: navigation.tab === 'feed',
    onNavigate(target, data) {
      if (target === 'event' && isLinkId(data.event_id))
        navigation.openInFeed({ id: data.event_id, about: partOf(data.type) });
      else if (target === 'crew') navigation.toCrew();
      else navigation.leadTo(target === 'chats' ? 'chats' : 'notifications');
      const partnerId = target === 'chats' && partnerIn(data, user?.id);
      if (partnerId) openConversation({ id: partnerId });
    },
    keepReply,
  });

  const unreadCount = useUnreadCount(navigation.tab === 'notifications');
  const unreadDMCount = useUnreadDMCount(navigation.tab === 'chats');
  const tellUnread = useEffectEvent(onUnread);
  useEffect(() => tellUnread({ unreadCount, unreadDMCount }), [unreadCount, unreadDMCount]);
  return null;
}
