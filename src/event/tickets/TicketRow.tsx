import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { shortDate } from '../../core/time/dates';
import type { SavedTicket } from '../../data/events/door/offlineTickets';
import { isDoorClosed } from '../../data/events/eventHours';
import { useCurrency } from '../../device/useCurrency';
import { EventThumb } from '../../eventkit/EventThumb';
import { useEvent } from '../../eventkit/eventStore';
import { findTier } from '../../eventkit/tiers';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { unpaidText } from './ticketText';

const PICTURE_SIZE = 56;

interface TicketRowProps extends SavedTicket {
  /** Expands the row to the whole ticket. */
  onOpen: () => void;
}

/** Shows a ticket for another day as a compact row. */
export function TicketRow({ event: row, rsvp, onOpen }: TicketRowProps) {
  const event = useEvent(row);
  const colors = useColors();
  const money = useCurrency().format;
  const title = event.title || 'Event';
  const when = [shortDate(event.event_date, { weekday: true }), event.event_time].filter(Boolean).join(' · ');
  const isCancelled = event.status === 'cancelled' || event.status === 'deleted';
  const isOver = isDoorClosed(event, useMinute());
  const unpaid =
    !isOver && !rsvp.performs && unpaidText(event, findTier(event, rsvp.tier_id), money, 'short');
  return (
    <PressableScale
      accessibilityLabel={`Show ticket: ${title}, ${when}`}
      aria-expanded={false}
      scaleTo={0.98}
      onPress={onOpen}
      style={[styles.row, { backgroundColor: colors.surface, borderColor: colors.edge }]}
    >
      <EventThumb event={event} width={PICTURE_SIZE} />
      <View style={styles.text}>
        <Text variant="row" numberOfLines={1}>
          {title}
        </Text>
        <Text variant="caption" numberOfLines={1}>
          {when}
        </Text>
      </View>
      {(isCancelled || isOver || !!unpaid) && (
        <Text
          variant="small"
          color={isCancelled ? colors.ink(colors.danger) : isOver ? 'muted' : colors.ink(colors.warning)}
        >
          {isCancelled ? 'Cancelled' : isOver ? 'Over' : unpaid}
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
