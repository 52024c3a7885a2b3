/*
 * Placeholder for a conversation that is still loading: five grey bubbles alternate between left
 * and right, announced as one busy status.
 */
import { StyleSheet, View } from 'react-native';
import { GUTTER } from '../../../theme';
import { Skeleton } from '../../../ui/Skeleton';
import { BUBBLE_GAP } from '../message/bubbleStyles';

export function DMSkeleton() {
  // Widths cycle through 40, 55 and 70 percent, so the five bubbles measure 40, 55, 70, 40 and 55.
  return (
    <View role="status" aria-busy aria-label="Loading messages" style={styles.list}>
      {Array.from({ length: 5 }, (_, index) => (
        <Skeleton
          key={index}
          width={`${40 + 15 * (index % 3)}%`}
          height={36}
          radius={18}
          style={{ alignSelf: index % 2 ? 'flex-end' : 'flex-start' }}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { flex: 1, justifyContent: 'flex-end', gap: BUBBLE_GAP, padding: GUTTER },
});
