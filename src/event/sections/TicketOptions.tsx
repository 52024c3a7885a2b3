import { StyleSheet, View } from 'react-native';
import type { Event } from '../../data/records';
import { ticketOptions } from '../../eventkit/eventText';
import { SPACING, useRoles } from '../../theme';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';

/** There are several prices to tell; one alone is the event's price, and places to choose from carry their own. */
export function listsPrices({ price, rsvp_tiers }: Pick<Event, 'price' | 'rsvp_tiers'>) {
  const { options, other } = ticketOptions(price);
  return !rsvp_tiers?.length && (options.length > 1 || !!other || (!!options.length && !!options[0].color));
}

/** What each kind of ticket costs. */
export function TicketOptions({ page: { event } }: OfPage) {
  const roles = useRoles();
  const { options, other } = ticketOptions(event.price);
  if (!listsPrices(event)) return null;
  return (
    <View style={styles.block}>
      <Text variant="over">🎟️ Ticket options</Text>
      <View style={styles.cells}>
        {options.map(({ label, amount, color }) => {
          const ink = color && roles.ink(color);
          return (
            <View key={label} style={[styles.cell, { backgroundColor: roles.fill }]}>
              <Text variant="over" color={ink ?? 'muted'} numberOfLines={1}>
                {label}
              </Text>
              <Text variant="number" color={ink ?? 'text'} numberOfLines={1}>
                {amount}
              </Text>
            </View>
          );
        })}
      </View>
      {!!other && (
        <View style={[styles.other, options.length > 0 && { borderTopWidth: 1, borderTopColor: roles.line }]}>
          <Text variant="over">Other Packages</Text>
          <Text variant="cardBody">{other}</Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  block: { gap: SPACING.sm },
  cells: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  cell: { flexGrow: 1, minWidth: 98, borderRadius: 14, paddingVertical: 10, paddingHorizontal: 12, gap: 2 },
  other: { gap: SPACING.xs, paddingTop: SPACING.sm },
});
