import { StyleSheet, View } from 'react-native';
import { useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

interface Props {
  left: number;
  total: number;
  isFull: boolean;
  color?: string;
}

/** Number of free seats in a car. */
export function FreeSeatsBadge({ left, total, isFull, color }: Props) {
  const colors = useColors();
  const badgeColor = isFull ? colors.danger : (color ?? colors.primary);
  const ink = colors.softInk(badgeColor);
  return (
    <View
      role="img"
      aria-label={`${left} of ${total} seats free`}
      style={[styles.badge, { backgroundColor: colors.soft(badgeColor) }]}
    >
      <Icon name="users" size={14} color={ink} />
      <Text variant="label" color={ink}>{`${left}/${total}`}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: {
    minHeight: 28,
    borderRadius: 14,
    paddingHorizontal: 10,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
  },
});
