import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { SecurityService } from '../../core/backend/security';
import { useToday } from '../../core/hooks/useMinute';
import { useDistanceText } from '../../device/place/lastPosition';
import { searchInMaps } from '../../device/place/openMaps';
import { useCurrency } from '../../device/useCurrency';
import { GUTTER, SPACING } from '../../theme';
import { Rail } from '../../ui/Rail';
import { type EventFact, eventFacts } from '../eventFacts';
import { PRICE_IN_BAR_MIN_WIDTH } from '../eventPageLayout';
import { showsPrice } from '../rsvp/EntryPrice';
import type { EventPageProps } from '../useEventPage';
import { MetaChip } from './MetaChip';
import { hasTicketOptions } from './TicketOptions';

function useEventFacts(page: EventPageProps['page']) {
  const { event, canAnswer, isClosed, isOver, viewerStatus } = page;
  const { width } = useWindowDimensions();
  const money = useCurrency().format;
  const today = useToday();
  const distance = useDistanceText(event);
  // Hide the price if it is shown next to the RSVP, among the tickets or in the tiers. For a suspended event,
  // show it only to users who are going.
  const hidesPrice =
    (canAnswer && !page.hasSecondStep && showsPrice(page) && width >= PRICE_IN_BAR_MIN_WIDTH) ||
    (isClosed && viewerStatus.rsvp !== 'going') ||
    hasTicketOptions(event) ||
    !!event.rsvp_tiers?.length;
  return eventFacts(event, { money, today, distance, hidesPrice, hidesContact: isOver });
}

/** Shows price, age limit and other facts in one horizontally scrolling line. */
export function EventFactRows({ page }: EventPageProps) {
  const { terms, extras } = useEventFacts(page);
  const facts = [...terms, ...extras];
  if (!facts.length) return null;
  return (
    <Rail
      label="Good to know"
      bleed={GUTTER}
      gap={SPACING.sm}
      hasNoButtons={!facts.some(({ address }) => address)}
    >
      {facts.map((fact) => (
        <FactChip key={fact.key} fact={fact} />
      ))}
    </Rail>
  );
}

/** Shows the only details that are visible for a suspended event. */
export function SuspendedEventFacts({ page }: EventPageProps) {
  const { when, where, terms } = useEventFacts(page);
  return (
    <View style={styles.rows}>
      {[when, where, terms]
        .filter((row) => row.length)
        .map((row) => (
          <View key={row[0].key} style={styles.row}>
            {row.map((fact) => (
              <FactChip key={fact.key} fact={fact} />
            ))}
          </View>
        ))}
    </View>
  );
}

function FactChip({ fact: { key, address, find, ...chip } }: { fact: EventFact }) {
  const open = find
    ? () => void searchInMaps(find)
    : address
      ? () => void SecurityService.safeOpenURL(address)
      : undefined;
  return <MetaChip {...chip} pressable={open} />;
}

const styles = StyleSheet.create({
  rows: { gap: SPACING.sm },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
});
