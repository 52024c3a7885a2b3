import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { shortDate } from '../../core/time/dates';
import type { Ticket } from '../../data/events/door/keptTickets';
import { isDoorShut } from '../../data/events/eventHours';
import { useCurrency } from '../../device/useCurrency';
import { EventThumb } from '../../eventkit/EventThumb';
import { useEvent } from '../../eventkit/eventStore';
import { tierOf } from '../../eventkit/tiers';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { unpaidText } from './ticketText';

const PICTURE = 56;

interface TicketRowProps extends Ticket {
  /** Shows the whole ticket in this place. */
  onOpen: () => void;
}

/** A ticket for another day, in one row. */
export function TicketRow({ event: row, rsvp, onOpen }: TicketRowProps) {
  const event = useEvent(row);
  const roles = useRoles();
  const money = useCurrency().format;
  const title = event.title || 'Event';
  const when = [shortDate(event.event_date, { weekday: true }), event.event_time].filter(Boolean).join(' · ');
  const isOff = event.status === 'cancelled' || event.status === 'deleted';
  const isOver = isDoorShut(event, useMinute());
  const unpaid = !isOver && !rsvp.performs && unpaidText(event, tierOf(event, rsvp.tier_id), money, 'short');
  return (
    <PressableScale
      accessibilityLabel={`Show ticket: ${title}, ${when}`}
      aria-expanded={false}
      scaleTo={0.98}
      onPress={onOpen}
      style={[styles.row, { backgroundColor: roles.surface, borderColor: roles.edge }]}
    >
      <EventThumb event={event} width={PICTURE} />
      <View style={styles.text}>
        <Text variant="row" numberOfLines={1}>
          {title}
        </Text>
        <Text variant="caption" numberOfLines={1}>
          {when}
        </Text>
      </View>
      {(isOff || isOver || !!unpaid) && (
        <Text
          variant="small"
          color={isOff ? roles.ink(roles.danger) : isOver ? 'muted' : roles.ink(roles.warning)}
        >
          {isOff ? 'Cancelled' : isOver ? 'Over' : unpaid}
        </Text>
      )}
      <Icon name="chevron-down" size={17} color="muted" />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 72,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    padding: SPACING.sm,
    paddingRight: 14,
    borderWidth: 1,
    borderRadius: RADIUS.glass,
  },
  text: { flex: 1, minWidth: 0 },
});
