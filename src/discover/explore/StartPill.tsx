import { StyleSheet, View } from 'react-native';
import { useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { StartLabel } from './startsIn';

/** How soon an event begins, or that it is on. */
export function StartPill({ label }: { label: StartLabel }) {
  const roles = useRoles();
  const background = label.live ? roles.dangerSolid : label.soon ? roles.tint : roles.fillStrong;
  const ink = label.live ? '#ffffff' : label.soon ? roles.primaryInk : roles.text;
  return (
    <View style={[styles.pill, { backgroundColor: background }]}>
      {label.live ? <View style={styles.dot} /> : <Icon name="clock" size={13} color={ink} />}
      <Text variant="small" color={ink} numberOfLines={1} style={styles.text}>
        {label.text}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  pill: {
    minHeight: 20,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 6,
    borderRadius: 6,
  },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: '#ffffff' },
  text: { fontWeight: '800' },
});
