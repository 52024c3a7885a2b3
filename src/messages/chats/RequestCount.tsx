import { StyleSheet, View } from 'react-native';
import { useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';

/** Below, the open conversation leaves the list no room for words beside its title. */
const ROOMY_FROM = 1040;

/** How many people wait to be let in. */
export function RequestCount({ count }: { count: number }) {
  const roles = useRoles();
  const { wide, width } = useWindow();
  if (!count) return null;
  const text = `${count} request${count > 1 ? 's' : ''}`;
  return (
    <View role="img" aria-label={text} style={[styles.badge, { backgroundColor: roles.tint }]}>
      <Icon name="bell" size={14} color="primaryInk" />
      <Text variant="label" color="primaryInk">
        {wide && width < ROOMY_FROM ? count : text}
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
