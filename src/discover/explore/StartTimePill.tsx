import { StyleSheet, View } from 'react-native';
import { useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { StartLabel } from './startsInLabel';

/** Shows when an event starts, or that it is live. */
export function StartTimePill({ label }: { label: StartLabel }) {
  const colors = useColors();
  const background = label.isLive ? colors.dangerSolid : label.isSoon ? colors.tint : colors.fillStrong;
  const ink = label.isLive ? '#ffffff' : label.isSoon ? colors.primaryInk : colors.text;
  return (
    <View style={[styles.pill, { backgroundColor: background }]}>
      {label.isLive ? <View style={styles.dot} /> : <Icon name="clock" size={13} color={ink} />}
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
