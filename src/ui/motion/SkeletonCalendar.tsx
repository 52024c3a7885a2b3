import { StyleSheet, View } from 'react-native';
import { ROW_GAP } from '../../theme';
import { Block } from './Block';
import { SkeletonPanel } from './SkeletonPanel';

const indexesUpTo = (count: number) => Array.from({ length: count }, (_, index) => index);

export function SkeletonCalendar({ primary }: { primary?: string }) {
  return (
    <SkeletonPanel label="Loading calendar" style={styles.panel}>
      <View style={[styles.week, styles.heads]}>
        {indexesUpTo(7).map((day) => (
          <Block key={day} primary={primary} style={styles.head} />
        ))}
      </View>
      {indexesUpTo(5).map((week) => (
        <View key={week} style={styles.week}>
          {indexesUpTo(7).map((day) => (
            <Block key={day} primary={primary} style={styles.day} />
          ))}
        </View>
      ))}
      <View style={styles.list}>
        {indexesUpTo(3).map((row) => (
          <View key={row} style={styles.row}>
            <Block primary={primary} style={{ width: 10, height: 10, borderRadius: 5 }} />
            <View style={styles.lines}>
              <Block primary={primary} style={{ width: '70%', height: 14, borderRadius: 7 }} />
              <Block primary={primary} style={{ width: '45%', height: 11, borderRadius: 5 }} />
            </View>
          </View>
        ))}
      </View>
    </SkeletonPanel>
  );
}

const styles = StyleSheet.create({
  panel: { padding: 16 },
  week: { flexDirection: 'row', gap: 4, marginBottom: 4 },
  heads: { marginBottom: 10 },
  head: { flex: 1, height: 12, borderRadius: 6 },
  day: { flex: 1, aspectRatio: 1, maxHeight: 44, borderRadius: 22 },
  list: { gap: ROW_GAP, marginTop: 14 },
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  lines: { flex: 1, gap: 6 },
});
