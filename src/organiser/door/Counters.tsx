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
          { label: 'Vibes', icon: 'zap', color: '#f59e0b', value: shown(counts?.vibes) },
          { label: 'Going', icon: 'users', color: '#10b981', value: shown(counts?.going) },
          { label: 'Echoes', icon: 'message-circle', color: '#8b5cf6', value: shown(counts?.echoes) },
          { label: 'Avg ★', icon: 'star', color: '#f97316', value: counts?.rating?.toFixed(1) ?? '—' },
        ]}
      />
    </View>
  );
}

// As room around it: phones count a row's own margins in when they share out its width.
const styles = StyleSheet.create({ row: { paddingHorizontal: SPACING.lg, marginBottom: SPACING.sm } });
