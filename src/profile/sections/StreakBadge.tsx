/*
 * Shows a number of days as a pill with a flame. An exported helper picks one colour from the
 * count, and the fill, border and ink are all derived from it.
 */
import { StyleSheet, View } from 'react-native';
import { alpha, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

/**
 * The limits are inclusive and tested from the top, so the order matters: 6 is still orange, 7 is
 * gold, and 0 ends up grey.
 */
export const getStreakColor = (days: number) => (days >= 7 ? '#f5c518' : days >= 3 ? '#f97316' : '#6b7280');

/** Daily streak: grey, orange from three days, gold from seven. */
export function StreakBadge({ streak = 0 }: { streak?: number }) {
  const colors = useColors();
  const color = getStreakColor(streak);
  const ink = colors.softInk(color);
  return (
    <View
      role="img"
      aria-label={`Daily streak: ${streak} ${streak === 1 ? 'day' : 'days'}`}
      style={[styles.pill, { backgroundColor: alpha(color, 34 / 255), borderColor: alpha(color, 0.6) }]}
    >
      <Icon name="fire" material size={15} color={ink} />
      <Text variant="label" color={ink} style={styles.text}>
        {streak} {streak === 1 ? 'day' : 'days'}
      </Text>
    </View>
  );
}

/**
 * Tabular figures give the digits equal width, so the pill keeps its size when 10 becomes 11.
 */
const styles = StyleSheet.create({
  pill: {
    minHeight: 32,
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 14,
    borderRadius: 16,
    borderWidth: 1,
  },
  text: { fontVariant: ['tabular-nums'] },
});
