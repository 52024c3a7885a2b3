/*
 * Puts the dashboard and a grid of tools for the host into one panel on the event's page. Which
 * tools appear depends on the state of the event: whether it was called off, deleted or closed.
 * The tiles open other screens or a section of the page, and the edit screen reports back through
 * callbacks that update the event store or close the event.
 */
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { closedReason, isDoorClosed } from '../../data/events/eventHours';
import { isCalledOff } from '../../eventkit/eventAvailability';
import { eventStore } from '../../eventkit/eventStore';
import { closeEvent, openScreen } from '../../shell/screens';
import type { EventSlotProps } from '../../shell/slots';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { ActionTiles, type TileAction } from '../../ui/ActionTiles';
import { Text } from '../../ui/Text';
import { announceAction, eventChatActions, scanTicketsAction } from '../team/teamActions';
import { OrganizerDashboard } from './OrganizerDashboard';

const TILE_HEIGHT = 72;

/** Host's stats and tools, shown below the event's title. */
export default function HostPanel(section: EventSlotProps) {
  const colors = useColors();
  const { event } = section;
  // Passed to the scan tile, which stays in the grid even when the door is closed.
  const isCheckInClosed = useNow((now) => isDoorClosed(event, now));
  // Only whether there is a reason matters here, so the reason is reduced to a boolean.
  const isClosed = useNow((now) => !!closedReason(event, now));
  // The order here is the order handed to the grid. A called-off event loses scanning and the
  // guest list, a deleted one loses editing, and a closed one loses inviting. The conditions are
  // independent: an event that is both called off and closed loses three tiles.
  const actions: TileAction[] = [
    ...(isCalledOff(event)
      ? []
      : [
          scanTicketsAction(section, isCheckInClosed),
          {
            icon: 'users',
            label: 'Guest List',
            onPress: () => openScreen('eventTools', { event, tab: 'rsvps' }),
          },
        ]),
    announceAction(section),
    { icon: 'list', label: 'Programme', onPress: () => section.openSection?.('programme') },
    ...(event.status !== 'deleted'
      ? [
          {
            icon: 'edit-2',
            label: 'Edit',
            accessibilityLabel: 'Edit this event',
            onPress: () =>
              openScreen('editEvent', {
                event,
                // Puts the changed event into the shared store; learn takes a list, hence the
                // array around one event.
                onUpdated: (changed) => eventStore.learn([changed]),
                onDeleted: closeEvent,
              }),
          } satisfies TileAction,
        ]
      : []),
    { icon: 'user-check', label: 'Manage Team', onPress: () => openScreen('eventTeam', { event }) },
    ...(isClosed
      ? []
      : [
          { icon: 'user-plus', label: 'Invite My People', onPress: () => openScreen('inviteKin', { event }) },
        ]),
    ...eventChatActions(section),
  ];
  return (
    <View
      role="region"
      aria-label="Your event"
      style={[
        styles.panel,
        { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
      ]}
    >
      <Text variant="over">Your event</Text>
      <OrganizerDashboard {...section} />
      <ActionTiles actions={actions} minHeight={TILE_HEIGHT} />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { borderWidth: 1, borderRadius: RADIUS.card, padding: ROW_GAP, gap: SPACING.xs },
});
