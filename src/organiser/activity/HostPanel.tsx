import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { isDoorShut, whyClosed } from '../../data/events/eventHours';
import { eventStore } from '../../eventkit/eventStore';
import { isCalledOff } from '../../eventkit/isOff';
import { closeEvent, openDoor } from '../../shell/doors';
import type { EventSection } from '../../shell/slots';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { type Action, ActionTiles } from '../../ui/ActionTiles';
import { Text } from '../../ui/Text';
import { announce, eventChat, scanTickets } from '../team/teamActions';
import { OrganizerDashboard } from './OrganizerDashboard';

const TILE_HEIGHT = 72;

/** Everything the event's author needs, right below its title: how it is doing, and all tools. */
export default function HostPanel(section: EventSection) {
  const roles = useRoles();
  const { event } = section;
  const isShut = useNow((now) => isDoorShut(event, now));
  const isClosed = useNow((now) => !!whyClosed(event, now));
  const actions: Action[] = [
    ...(isCalledOff(event)
      ? []
      : [
          scanTickets(section, isShut),
          {
            icon: 'users',
            label: 'Guest List',
            onPress: () => openDoor('eventTools', { event, tab: 'rsvps' }),
          },
        ]),
    announce(section),
    { icon: 'list', label: 'Programme', onPress: () => section.openSection?.('programme') },
    ...(event.status !== 'deleted'
      ? [
          {
            icon: 'edit-2',
            label: 'Edit',
            accessibilityLabel: 'Edit this event',
            onPress: () =>
              openDoor('editEvent', {
                event,
                onUpdated: (changed) => eventStore.learn([changed]),
                onDeleted: closeEvent,
              }),
          } satisfies Action,
        ]
      : []),
    { icon: 'user-check', label: 'Manage Team', onPress: () => openDoor('eventTeam', { event }) },
    ...(isClosed
      ? []
      : [{ icon: 'user-plus', label: 'Invite My People', onPress: () => openDoor('inviteKin', { event }) }]),
    ...eventChat(section),
  ];
  return (
    <View
      role="region"
      aria-label="Your event"
      style={[
        styles.panel,
        { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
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
