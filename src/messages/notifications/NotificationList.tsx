import { StyleSheet } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { NotificationWithActor } from '../../data/notifications/notificationManager';
import { openWallet } from '../../shell/openWallet';
import { openConversation, openProfile, openScreen } from '../../shell/screens';
import type { EventReference } from '../../shell/tabs';
import { GUTTER } from '../../theme';
import { Pill } from '../../ui/Pill';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { SegmentedControl } from '../../ui/SegmentedControl';
import { OfflineList } from '../OfflineList';
import { NotificationRow } from './NotificationRow';
import { NOTIFICATION_SEGMENTS, notificationTargetOf } from './notification';
import { useNotificationList } from './useNotificationList';

/** Header of the tab, also shown to signed-out users. */
export const PINGS_HEADER = { title: 'Pings', caption: 'Everything new for you' };

interface Props {
  userId: string;
  isInFront: boolean;
  onOpenEvent: (event: EventReference) => void;
  /** Called for crew invitations, which are answered on the crew screen. */
  onOpenCrew: () => void;
}

export function NotificationList({ userId, isInFront, onOpenEvent, onOpenCrew }: Props) {
  const now = useMinute();
  const { segment, choose, markRead, markAllRead, hasUnread, ...list } = useNotificationList(
    userId,
    isInFront,
    now,
  );

  const open = (notification: NotificationWithActor) => {
    void markRead(notification);
    const target = notificationTargetOf(notification);
    if (target?.to === 'event') onOpenEvent({ id: target.id, targetSection: target.targetSection });
    else if (target?.to === 'crew') onOpenCrew();
    else if (target?.to === 'clubs') openScreen('clubs', { tab: 'invitations' });
    else if (target?.to === 'bookings') void openWallet();
    else if (target?.to === 'console') openScreen('adminConsole', {});
    else if (target?.to === 'conversation') {
      const [, username] = /@([\w.]+)/.exec(notification.body ?? '') ?? [];
      openConversation({ id: target.id, username });
    } else if (target) {
      // If a user in ghost mode accepted or posted a gig, only the notification contains their name.
      const [, username] = /@([\w.]+)/.exec(notification.title) ?? [];
      openProfile(target.id, { id: target.id, username, ...notification.actor });
    }
  };

  return (
    <OfflineList
      list={list}
      extraData={now}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <NotificationRow notification={item} now={now} onPress={open} />}
      header={
        <>
          <ScreenHeader
            {...PINGS_HEADER}
            actions={<Pill label="Mark all read" disabled={!hasUnread} onPress={markAllRead} />}
          />
          <SegmentedControl
            label="Pings"
            items={NOTIFICATION_SEGMENTS.map((key) => ({ key, label: key }))}
            value={segment}
            onChange={choose}
            style={styles.inset}
          />
        </>
      }
      empty={{
        icon: 'bell-off',
        title: 'All quiet in the kingdom',
        message: 'No notifications for this period yet.',
      }}
      failed={{ all: 'Your Pings could not be loaded', newer: 'Could not check for new Pings' }}
      loading={{ count: 6, avatar: 46 }}
    />
  );
}

const styles = StyleSheet.create({
  inset: { marginHorizontal: GUTTER },
});
