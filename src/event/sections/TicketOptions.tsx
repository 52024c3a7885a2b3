import { StyleSheet, View } from 'react-native';
import type { Money } from '../../core/money/currency';
import { useCurrency } from '../../device/useCurrency';
import { ticketOptions, ticketPrices } from '../../eventkit/eventText';
import { type Priced, priceOnSale } from '../../eventkit/tiers';
import { SPACING, useRoles } from '../../theme';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';

/** Beside tiers a plain price says what it is for. */
const pricesOf = (event: Priced, money: Money) =>
  ticketOptions(
    event.rsvp_tiers?.length && !ticketPrices(event.price) ? { general: event.price } : priceOnSale(event),
    money,
  );

/** There are several prices to tell; one alone is the event's price, unless tiers stand beside it. */
export function listsPrices(event: Priced) {
  const { options, other } = pricesOf(event, String);
  const alone = event.rsvp_tiers?.length ? 0 : 1;
  return options.length > alone || !!other || !!options[0]?.color;
}

/** What each kind of ticket costs; folded away once the event is over. */
export function TicketOptions({ page: { event, isCancelled, isOver } }: OfPage) {
  const roles = useRoles();
  const money = useCurrency().format;
  const { options, other } = pricesOf(event, money);
  if (isCancelled || !listsPrices(event)) return null;
  const list = (
    <>
      <View style={styles.cells}>
        {options.map(({ label, amount, color }) => {
          const ink = color && roles.ink(color);
          return (
            <View
              key={label}
              style={[styles.cell, options.length === 2 && styles.half, { backgroundColor: roles.fill }]}
            >
              <Text variant="over" color={ink ?? 'muted'} numberOfLines={2}>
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
    </>
  );
  if (isOver)
    return (
      <Section
        title="Ticket options"
        icon="tag"
        invitation={options.map(({ label, amount }) => `${label} ${amount}`).join(' · ') || other}
        isUsed={false}
      >
        {list}
      </Section>
    );
  return (
    <View style={styles.block}>
      <Text variant="over">🎟️ Ticket options</Text>
      {list}
    </View>
  );
}

const styles = StyleSheet.create({
  block: { gap: SPACING.sm },
  cells: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  cell: { flexGrow: 1, minWidth: 98, borderRadius: 14, paddingVertical: 10, paddingHorizontal: 12, gap: 2 },
  half: { flexBasis: 0 },
  other: { gap: SPACING.xs, paddingTop: SPACING.sm },
});
