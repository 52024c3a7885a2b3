import { useEffect, useEffectEvent } from 'react';
import { useLiveEventCounts } from '../eventkit/useLiveEventCounts';
import { useLoadBlockedHosts } from '../eventkit/useLoadBlockedHosts';
import { useSuspendedEventUpdates } from '../eventkit/useSuspendedEventUpdates';
import { useUnreadCount } from '../messages/useUnreadCount';
import { useUnreadDMCount } from '../messages/useUnreadDMCount';
import { isLinkId } from '../shell/links/parseLink';
import { useHomeShortcuts } from '../shell/links/useHomeShortcuts';
import { useInvitation } from '../shell/links/useInvitation';
import { conversationPartnerOf, targetSectionOf } from '../shell/push/notificationContent';
import { useNotificationResponses } from '../shell/push/useNotificationResponses';
import { useNotifications } from '../shell/push/useNotifications';
import { openConversation, openScreen } from '../shell/screens';
import { useAuth } from '../shell/session/useAuth';
import { useStartupTasks } from '../shell/start/useStartupTasks';
import { useStreak } from '../shell/start/useStreak';
import type { UnreadCounts } from '../shell/TabIcon';
import { useWelcomeTutorial } from '../shell/tutorials/useWelcomeTutorial';
import type { Navigation } from '../shell/useNavigation';
import { useDeviceSync } from './useDeviceSync';
import { useOutboxes } from './useOutboxes';

interface AfterStartProps {
  navigation: Navigation;
  /** True while a linked event opens. The tabs and their background tasks wait for it. */
  defersTabs: boolean;
  onUnread: (unread: UnreadCounts) => void;
}

async function saveUnsentReply(userId: string, recipientId: string, reply: { id: string; body: string }) {
  const { queueMessage, queueFallbackMessage } = await import('../messages/conversation/messageOutbox');
  return {
    discard: queueFallbackMessage(userId, recipientId, reply),
    sendLater: () => queueMessage(userId, recipientId, reply),
  };
}

/** Sends replies from notifications while the app is locked. */
export function LockedNotificationResponses() {
  useNotificationResponses({ saveUnsentReply });
  return null;
}

/** Runs the app's background tasks. Loaded after the first screen, which needs none of them. */
export default function AfterStart({ navigation, defersTabs, onUnread }: AfterStartProps) {
  const { user } = useAuth();
  useStartupTasks(defersTabs);
  useWelcomeTutorial(defersTabs || !!navigation.targetEvent);
  useStreak(navigation.tab);
  useOutboxes();
  useDeviceSync();
  useLiveEventCounts();
  useLoadBlockedHosts();
  useSuspendedEventUpdates();
  useInvitation(navigation);
  useHomeShortcuts(navigation);
  useNotifications({
    isFeedShown: navigation.tab === 'feed',
    onNavigate(target, data) {
      if (target === 'event' && isLinkId(data.event_id))
        navigation.openInFeed({ id: data.event_id, targetSection: targetSectionOf(data.type) });
      else if (target === 'crew') navigation.openCrew();
      else if (target === 'console') openScreen('adminConsole', {});
      else navigation.leadTo(target === 'chats' ? 'chats' : 'notifications');
      const partnerId = target === 'chats' && conversationPartnerOf(data, user?.id);
      if (partnerId) openConversation({ id: partnerId });
    },
    saveUnsentReply,
  });

  const unreadCount = useUnreadCount(navigation.tab === 'notifications');
  const unreadDMCount = useUnreadDMCount(navigation.tab === 'chats');
  const onUnreadChange = useEffectEvent(onUnread);
  useEffect(() => onUnreadChange({ unreadCount, unreadDMCount }), [unreadCount, unreadDMCount]);
  return null;
}
