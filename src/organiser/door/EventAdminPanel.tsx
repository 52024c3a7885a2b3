import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PLATFORM } from '../../core/settings/platform';
import type { Arrival } from '../../data/events/door/door';
import type { ListedGuest } from '../../data/events/door/guestList';
import { prepareReader } from '../../device/TicketCamera';
import { useEvent } from '../../eventkit/eventStore';
import { useEventRole } from '../../eventkit/useEventRole';
import type { DoorProps } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { DarkSheet } from '../../ui/overlay/DarkSheet';
import { Tabs } from '../../ui/Tabs';
import { ToastsBelow } from '../../ui/toast/ToastsBelow';
import { useWindow } from '../../ui/useWindow';
import { LiveFeedTab } from '../activity/LiveFeedTab';
import { useEventCounts } from '../useEventCounts';
import { forgetGuests, rememberCheckIn, useNamesAhead } from '../useGuestList';
import { Counters } from './Counters';
import { GuestListTab } from './GuestListTab';
import { ManualCheckIn } from './ManualCheckIn';
import { QRCheckInScanner } from './QRCheckInScanner';

const DOOR = [
  { key: 'scan', label: 'QR Scan' },
  { key: 'checkin', label: 'Manual' },
] as const;
/** Whoever lets people in has the first two, the event's author all. */
const ALL = [...DOOR, { key: 'rsvps', label: 'Guest List' }, { key: 'feed', label: 'Live Feed' }] as const;
type Tab = (typeof ALL)[number]['key'];

/** The event's own panel: how it goes, and its door. */
export default function EventAdminPanel({ event, tab: initialTab, onClose }: DoorProps<'eventTools'>) {
  const eventId = event.id;
  const rights = useEventRole(eventId, useAuth().user?.id, event.author_id);
  const [tab, setTab] = useState<Tab>(initialTab ?? (rights.isOrganiser ? 'feed' : 'scan'));
  const counts = useEventCounts(eventId);
  // On a small phone the keyboard leaves room for a typed name and its verdict, or for what a search finds.
  const isLow = useWindow().low && PLATFORM !== 'web';

  useEffect(prepareReader, []);
  useNamesAhead(eventId, rights.canScan && DOOR.some(({ key }) => key === tab));
  // Also when the role is taken back while it stands open.
  const isRefused = !rights.loading && !rights.canScan;
  const leave = useEffectEvent(() => {
    forgetGuests(eventId);
    onClose();
  });
  useEffect(() => {
    if (isRefused) leave();
  }, [isRefused]);

  const onArrival = ({ user_id, admitted_at, door }: Arrival) => {
    rememberCheckIn(eventId, user_id, admitted_at);
    counts.change((now) => ({ ...now, door }));
  };
  const onUndone = ({ user_id }: ListedGuest, door: number) => {
    rememberCheckIn(eventId, user_id, null);
    counts.change((now) => ({ ...now, door }));
  };
  return (
    <DarkSheet
      title="📊 EVENT DASHBOARD"
      caption={useEvent(event).title || 'Your Event'}
      scroll={false}
      padded={false}
      onClose={onClose}
    >
      {tab !== 'scan' && counts.state === 'error' && (
        <InlineError title="The numbers could not be loaded" onRetry={counts.reload} style={styles.error} />
      )}
      <View>
        <Tabs
          label="Event dashboard"
          items={rights.isOrganiser ? ALL : DOOR}
          value={tab}
          onChange={setTab}
          style={styles.tabs}
        />
        <ToastsBelow />
      </View>
      {tab === 'feed' && (
        <>
          <Counters counts={counts.value} />
          <LiveFeedTab eventId={eventId} />
        </>
      )}
      {tab === 'scan' && <QRCheckInScanner eventId={eventId} counts={counts.value} onArrival={onArrival} />}
      {tab === 'checkin' && (
        <ManualCheckIn
          event={event}
          counts={counts.value}
          isLow={isLow}
          onArrival={onArrival}
          onUndone={onUndone}
        />
      )}
      {tab === 'rsvps' && <GuestListTab event={event} />}
    </DarkSheet>
  );
}

const styles = StyleSheet.create({
  error: { marginHorizontal: SPACING.lg },
  tabs: { marginHorizontal: SPACING.sm },
});
