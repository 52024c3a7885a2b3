import { StyleSheet, View } from 'react-native';
import { useColors } from '../theme';

/** One dot per step; the current one is wider. */
export function ProgressDots({ total, current, color }: { total: number; current: number; color: string }) {
  const colors = useColors();
  return (
    <View style={styles.row} aria-hidden importantForAccessibility="no-hide-descendants">
      {Array.from({ length: total }, (_, index) => (
        <View
          key={index}
          style={[
            styles.dot,
            index === current
              ? [styles.pill, { backgroundColor: color }]
              : { backgroundColor: colors.fillStrong },
          ]}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'center', gap: 5 },
  dot: { width: 6, height: 6, borderRadius: 3 },
  pill: { width: 20 },
});
