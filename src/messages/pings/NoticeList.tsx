import { StyleSheet } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { Notice } from '../../data/notifications/notificationManager';
import { openConversation, openDoor, openProfile } from '../../shell/doors';
import { openWallet } from '../../shell/openWallet';
import type { EventHandle } from '../../shell/tabs';
import { GUTTER } from '../../theme';
import { Pill } from '../../ui/Pill';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { SegmentedControl } from '../../ui/SegmentedControl';
import { KeptList } from '../KeptList';
import { NotificationRow } from './NotificationRow';
import { leadOf, SEGMENTS } from './notice';
import { useNotices } from './useNotices';

/** Guests see the same above what signing in would bring. */
export const HEADER = { title: 'Pings', caption: 'Everything new for you' };

interface Props {
  userId: string;
  isInFront: boolean;
  onOpenEvent: (event: EventHandle) => void;
  /** Where invitations are answered. */
  onOpenCrew: () => void;
}

export function NoticeList({ userId, isInFront, onOpenEvent, onOpenCrew }: Props) {
  const now = useMinute();
  const { segment, choose, markRead, markAllRead, hasUnread, ...list } = useNotices(userId, isInFront, now);

  const open = (notice: Notice) => {
    void markRead(notice);
    const lead = leadOf(notice);
    if (lead?.to === 'event') onOpenEvent({ id: lead.id, about: lead.about });
    else if (lead?.to === 'crew') onOpenCrew();
    else if (lead?.to === 'clubs') openDoor('clubs', { tab: 'invitations' });
    else if (lead?.to === 'bookings') void openWallet();
    else if (lead?.to === 'conversation') {
      const [, username] = /@([\w.]+)/.exec(notice.body ?? '') ?? [];
      openConversation({ id: lead.id, username });
    } else if (lead) {
      // Whoever hides, and took a gig or posted it, is named by the notice alone.
      const [, username] = /@([\w.]+)/.exec(notice.title) ?? [];
      openProfile(lead.id, { id: lead.id, username, ...notice.actor });
    }
  };

  return (
    <KeptList
      list={list}
      extraData={now}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <NotificationRow notice={item} now={now} onPress={open} />}
      header={
        <>
          <ScreenHeader
            {...HEADER}
            actions={<Pill label="Mark all read" disabled={!hasUnread} onPress={markAllRead} />}
          />
          <SegmentedControl
            label="Pings"
            items={SEGMENTS.map((key) => ({ key, label: key }))}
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
