import { StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import type { EventCounts } from '../../data/events/eventCounts';
import { SPACING } from '../../theme';
import { StatRow } from '../../ui/StatRow';

/** A dash until it is known: never a 0 for what could not be read. */
const shown = (count: number | undefined) => (count === undefined ? '—' : grouped(count));

export function Counters({ counts }: { counts: EventCounts | undefined }) {
  return (
    <View style={styles.row}>
      <StatRow
        stats={[
          { label: 'Vibes', value: shown(counts?.vibes) },
          { label: 'Going', value: shown(counts?.going) },
          { label: 'Echoes', value: shown(counts?.echoes) },
          { label: 'Avg ★', value: counts?.rating?.toFixed(1) ?? '—' },
        ]}
      />
    </View>
  );
}

// As room around it: phones count a row's own margins in when they share out its width.
const styles = StyleSheet.create({ row: { paddingHorizontal: SPACING.lg, marginTop: SPACING.md } });
