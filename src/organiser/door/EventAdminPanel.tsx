/*
 * Hosts the tools for an event and keeps them in step. The role decides which tabs appear and
 * closes the panel if checking in is not allowed. Check-ins and their undoing are reported up from
 * the tabs; the panel then updates the cached guest list and the shared counts, which flow back
 * down as props.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PLATFORM } from '../../core/settings/platform';
import type { DoorGuest } from '../../data/events/door/guestAdmission';
import type { GuestListEntry } from '../../data/events/door/guestList';
import { preloadQrReader } from '../../device/TicketCamera';
import { useEvent } from '../../eventkit/eventStore';
import { useEventRole } from '../../eventkit/useEventRole';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { DarkSheet } from '../../ui/overlay/DarkSheet';
import { Tabs } from '../../ui/Tabs';
import { ToastObstacle } from '../../ui/toast/ToastObstacle';
import { useWindow } from '../../ui/useWindow';
import { LiveActivityTab } from '../activity/LiveActivityTab';
import { useEventCounts } from '../useEventCounts';
import { clearCachedGuests, updateCachedCheckIn, usePrefetchGuestNames } from '../useGuestList';
import { DoorCounters } from './DoorCounters';
import { GuestListTab } from './GuestListTab';
import { ManualCheckIn } from './ManualCheckIn';
import { QRCheckInScanner } from './QRCheckInScanner';

/**
 * Kept apart from the full list because it also decides when guest names are prefetched. `as
 * const` keeps the keys literal for `AdminTab`.
 */
const DOOR_TABS = [
  { key: 'scan', label: 'QR Scan' },
  { key: 'checkin', label: 'Manual' },
] as const;
/** Door staff see the first two tabs, the host all of them. */
const ALL_TABS = [
  ...DOOR_TABS,
  { key: 'rsvps', label: 'Guest List' },
  { key: 'feed', label: 'Live Feed' },
] as const;
type AdminTab = (typeof ALL_TABS)[number]['key'];

/** Event tools: check-in, guest list and live activity. */
export default function EventAdminPanel({ event, tab: initialTab, onClose }: ScreenProps<'eventTools'>) {
  const eventId = event.id;
  const rights = useEventRole(eventId, useAuth().user?.id, event.author_id);
  // A requested tab wins over the default for the role. The initial value is read once, so a later
  // change of role doesn't move the user to another tab.
  const [tab, setTab] = useState<AdminTab>(initialTab ?? (rights.isOrganiser ? 'feed' : 'scan'));
  const counts = useEventCounts(eventId);
  // Small phones: the open keyboard leaves room only for the field and its result.
  const hasSmallWindow = useWindow().isLow && PLATFORM !== 'web';

  // Runs once on mounting, whichever tab is open, so the preload doesn't wait for the scan tab.
  useEffect(preloadQrReader, []);
  usePrefetchGuestNames(eventId, rights.canScan && DOOR_TABS.some(({ key }) => key === tab));
  // The user may not check guests in, or lost the role while the panel is open.
  const isRefused = !rights.loading && !rights.canScan;
  // An effect event sees the latest `eventId` and `onClose` without making them dependencies, so a
  // new `onClose` function doesn't run the effect again. Cached guests are cleared before closing,
  // as the user may no longer check guests in.
  const leave = useEffectEvent(() => {
    clearCachedGuests(eventId);
    onClose();
  });
  // `isRefused` stays false while the role is loading; otherwise the panel would close before the
  // answer arrives.
  useEffect(() => {
    if (isRefused) leave();
  }, [isRefused]);

  // `door` replaces the old count instead of adding one to it, so reporting the same arrival twice
  // doesn't count the guest twice.
  const onArrival = ({ user_id, admitted_at, door }: DoorGuest) => {
    updateCachedCheckIn(eventId, user_id, admitted_at);
    counts.change((now) => ({ ...now, door }));
  };
  // A null time marks the guest as not checked in. The new count comes from the undo's own result.
  const onUndone = ({ user_id }: GuestListEntry, door: number) => {
    updateCachedCheckIn(eventId, user_id, null);
    counts.change((now) => ({ ...now, door }));
  };
  // The sheet doesn't scroll because the guest tabs bring their own `FlatList`, which would lose
  // its windowing inside a scroll view of the same direction. A counts error is left out on the
  // scan tab.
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
          items={rights.isOrganiser ? ALL_TABS : DOOR_TABS}
          value={tab}
          onChange={setTab}
          style={styles.tabs}
        />
        <ToastObstacle />
      </View>
      {tab === 'feed' && (
        <>
          <DoorCounters counts={counts.value} />
          <LiveActivityTab eventId={eventId} onRefresh={counts.reload} />
        </>
      )}
      {tab === 'scan' && <QRCheckInScanner eventId={eventId} counts={counts.value} onArrival={onArrival} />}
      {tab === 'checkin' && (
        <ManualCheckIn
          event={event}
          counts={counts.value}
          isLow={hasSmallWindow}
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
