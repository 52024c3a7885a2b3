import { StyleSheet, View } from 'react-native';
import type { FormatMoney } from '../../core/money/currency';
import { useCurrency } from '../../device/useCurrency';
import { parseTicketPrices, ticketOptions } from '../../eventkit/eventText';
import { availablePrices, type PricedEvent } from '../../eventkit/tiers';
import { SPACING, useColors } from '../../theme';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import type { EventPageProps } from '../useEventPage';

/** If there are also tiers, label a plain price, so that it is clear what it is for. */
const ticketPricesOf = (event: PricedEvent, money: FormatMoney) =>
  ticketOptions(
    event.rsvp_tiers?.length && !parseTicketPrices(event.price)
      ? { general: event.price }
      : availablePrices(event),
    money,
  );

/**
 * Returns whether there is a list of prices to show. A single price is shown as the event's price instead,
 * unless there are tiers.
 */
export function hasTicketOptions(event: PricedEvent) {
  const { options, other: otherText } = ticketPricesOf(event, String);
  const hiddenCount = event.rsvp_tiers?.length ? 0 : 1;
  return options.length > hiddenCount || !!otherText || !!options[0]?.color;
}

/** Lists the ticket prices. Collapsed after the event. */
export function TicketOptions({ page: { event, isCancelled, isOver } }: EventPageProps) {
  const colors = useColors();
  const money = useCurrency().format;
  const { options, other: otherText } = ticketPricesOf(event, money);
  if (isCancelled || !hasTicketOptions(event)) return null;
  const list = (
    <>
      <View style={styles.cells}>
        {options.map(({ label, amount, color }) => {
          const ink = color && colors.ink(color);
          return (
            <View
              key={label}
              style={[styles.cell, options.length === 2 && styles.half, { backgroundColor: colors.fill }]}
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
      {!!otherText && (
        <View
          style={[styles.other, options.length > 0 && { borderTopWidth: 1, borderTopColor: colors.line }]}
        >
          <Text variant="over">Other Packages</Text>
          <Text variant="cardBody">{otherText}</Text>
        </View>
      )}
    </>
  );
  if (isOver)
    return (
      <Section
        title="Ticket options"
        icon="tag"
        invitation={options.map(({ label, amount }) => `${label} ${amount}`).join(' · ') || otherText}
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
