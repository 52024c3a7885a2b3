import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SecurityService } from '../../core/backend/security';
import { useToday } from '../../core/hooks/useMinute';
import { useDistance } from '../../device/place/here';
import { findPlace } from '../../device/place/openPlace';
import { useCurrency } from '../../device/useCurrency';
import { GUTTER, SPACING } from '../../theme';
import { Chip } from '../../ui/Chip';
import { useColumn } from '../../ui/Column';
import { eventFacts, type Fact } from '../facts';
import type { OfPage } from '../useEventPage';
import { MetaChip } from './MetaChip';

/** A number and its unit stay together. */
const NBSP = '\u00a0';
/** How wide a letter is on average in the widest system fonts, and the last chip, which unfolds the others. */
const LETTER = 8;
const LAST = 88;

/** How many of these fit into one row. */
function fitting(facts: Fact[], room: number) {
  let left = room;
  const over = facts.findIndex(({ label, icon }, at) => {
    left -= label.length * LETTER + (icon ? 45 : 24) + SPACING.sm;
    return left < (at === facts.length - 1 ? 0 : LAST);
  });
  return over < 0 ? facts.length : Math.max(1, over);
}

/** When, where, for how much and for whom; a row each for the first two, so that a distance found later moves nothing. */
export function Facts({ page: { event }, isPriceSaid }: OfPage & { isPriceSaid: boolean }) {
  const column = useColumn() - 2 * GUTTER;
  const money = useCurrency().format;
  const today = useToday();
  const distance = useDistance(event).replace(' ', NBSP);
  const [isOpen, setOpen] = useState(false);
  const { when, where, terms, extras } = eventFacts(event, { money, today, distance, isPriceSaid });
  const others = [...terms, ...extras];
  const shown = isOpen ? others : others.slice(0, fitting(others, column));
  const rows = [when, where, shown].filter((row) => row.length);
  return (
    <View style={styles.facts}>
      {rows.map((row) => (
        <View key={row[0].key} style={styles.row}>
          {row.map((fact) => (
            <FactChip key={fact.key} fact={fact} />
          ))}
          {row === shown && shown.length < others.length && (
            <Chip label={`+${others.length - shown.length} more`} onPress={() => setOpen(true)} />
          )}
        </View>
      ))}
    </View>
  );
}

function FactChip({ fact: { key, address, find, isTag, ...chip } }: { fact: Fact }) {
  const open = find
    ? () => void findPlace(find)
    : address
      ? () => void SecurityService.safeOpenURL(address)
      : undefined;
  return <MetaChip {...chip} outlined={isTag} pressable={open} />;
}

const styles = StyleSheet.create({
  facts: { gap: SPACING.sm },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
});
