import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import type { EventCounts } from '../../data/events/eventCounts';
import { SPACING } from '../../theme';
import { StatRow } from '../../ui/StatRow';

/** Returns a dash while the count is unknown, never 0. */
const countOrDash = (count: number | undefined) => (count === undefined ? '—' : groupThousands(count));

export function DoorCounters({ counts }: { counts: EventCounts | undefined }) {
  return (
    <View style={styles.row}>
      <StatRow
        stats={[
          { label: 'Vibes', value: countOrDash(counts?.vibes) },
          { label: 'Going', value: countOrDash(counts?.going) },
          { label: 'Echoes', value: countOrDash(counts?.echoes) },
          { label: 'Avg ★', value: counts?.rating?.toFixed(1) ?? '—' },
        ]}
      />
    </View>
  );
}

// Padding instead of margins, as native layouts include a row's margins when sharing the width.
const styles = StyleSheet.create({ row: { paddingHorizontal: SPACING.lg, marginTop: SPACING.md } });
