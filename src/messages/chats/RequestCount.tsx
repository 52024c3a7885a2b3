import { StyleSheet, View } from 'react-native';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';

/** Below, the open conversation leaves the list no room for words beside its title. */
const ROOMY_FROM = 1040;

/** How many people wait to be let in. */
export function RequestCount({ count }: { count: number }) {
  const { wide, width } = useWindow();
  if (!count) return null;
  const text = `${count} request${count > 1 ? 's' : ''}`;
  return (
    <View role="img" aria-label={text} style={styles.count}>
      <Icon name="bell" size={14} color="muted" />
      <Text variant="caption">{wide && width < ROOMY_FROM ? count : text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  // No ground: it can't be pressed.
  count: { flexDirection: 'row', alignItems: 'center', gap: 6 },
});
