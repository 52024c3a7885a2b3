import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { SecurityService } from '../../core/backend/security';
import { useToday } from '../../core/hooks/useMinute';
import { useDistance } from '../../device/place/here';
import { findPlace } from '../../device/place/openPlace';
import { useCurrency } from '../../device/useCurrency';
import { GUTTER, SPACING } from '../../theme';
import { Rail } from '../../ui/Rail';
import { eventFacts, type Fact } from '../facts';
import { PRICE_AT_FOOT_FROM } from '../pageLayout';
import type { OfPage } from '../useEventPage';
import { MetaChip } from './MetaChip';
import { listsPrices } from './TicketOptions';

function useFacts({ event, canAnswer, isClosed, isOver, standing }: OfPage['page']) {
  const { width } = useWindowDimensions();
  const money = useCurrency().format;
  const today = useToday();
  const distance = useDistance(event);
  // It stands beside the answer if there is room, or among the tickets and places to choose from. Held back, it is
  // told on tickets alone.
  const isPriceSaid =
    (canAnswer && width >= PRICE_AT_FOOT_FROM) ||
    (isClosed && standing.answer !== 'going') ||
    listsPrices(event) ||
    !!event.rsvp_tiers?.length;
  return eventFacts(event, { money, today, distance, isPriceSaid, hidesContact: isOver });
}

/** For how much, for whom, and what to expect there: one line that scrolls sideways. */
export function Facts({ page }: OfPage) {
  const { terms, extras } = useFacts(page);
  const facts = [...terms, ...extras];
  if (!facts.length) return null;
  return (
    <Rail
      label="Good to know"
      bleed={GUTTER}
      gap={SPACING.sm}
      isStill={!facts.some(({ address }) => address)}
    >
      {facts.map((fact) => (
        <FactChip key={fact.key} fact={fact} />
      ))}
    </Rail>
  );
}

/** All that a closed page says about its event. */
export function ClosedFacts({ page }: OfPage) {
  const { when, where, terms } = useFacts(page);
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

function FactChip({ fact: { key, address, find, ...chip } }: { fact: Fact }) {
  const open = find
    ? () => void findPlace(find)
    : address
      ? () => void SecurityService.safeOpenURL(address)
      : undefined;
  return <MetaChip {...chip} pressable={open} />;
}

const styles = StyleSheet.create({
  rows: { gap: SPACING.sm },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
});
