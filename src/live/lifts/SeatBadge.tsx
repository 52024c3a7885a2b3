/*
 * Draws a small pill with the free seats of a car out of all its seats, and says the same in words
 * to screen readers.
 */
import { StyleSheet, View } from 'react-native';
import { useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

interface Props {
  left: number;
  of: number;
  isFull: boolean;
  color?: string;
}

/** How many seats of a car are free. */
export function SeatBadge({ left, of, isFull, color }: Props) {
  const roles = useRoles();
  // isFull beats a colour that was passed in, and the primary colour serves when neither is given.
  // The flag comes from the caller and isn't derived from left, so 0 seats left doesn't change the
  // colour by itself.
  const shown = isFull ? roles.danger : (color ?? roles.primary);
  const ink = roles.softInk(shown);
  return (
    <View
      role="img"
      aria-label={`${left} of ${of} seats free`}
      style={[styles.badge, { backgroundColor: roles.soft(shown) }]}
    >
      <Icon name="users" size={14} color={ink} />
      <Text variant="label" color={ink}>{`${left}/${of}`}</Text>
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
