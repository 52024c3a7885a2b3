import { StyleSheet, View } from 'react-native';
import { useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

/** How many people wait to be let in. */
export function RequestCount({ count }: { count: number }) {
  const roles = useRoles();
  if (!count) return null;
  return (
    <View style={[styles.badge, { backgroundColor: roles.tint }]}>
      <Icon name="bell" size={14} color="primaryInk" />
      <Text variant="label" color="primaryInk">
        {count} request{count > 1 && 's'}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: {
    minHeight: 32,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 12,
    borderRadius: 16,
  },
});
