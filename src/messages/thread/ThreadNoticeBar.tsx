import { StyleSheet, View } from 'react-native';
import { GUTTER, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { ThreadNotice } from './thread';

/** Why there is nothing to write, or only little: it stays in sight while the messages scroll. */
export function ThreadNoticeBar({ icon, text, isError }: ThreadNotice) {
  const colors = useColors();
  const ink = isError ? colors.ink(colors.danger) : 'muted';
  return (
    <View role="status" style={[styles.bar, { backgroundColor: colors.fill }]}>
      <Icon name={icon} size={15} color={ink} />
      <Text variant="caption" color={ink} style={styles.text}>
        {text}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: GUTTER,
    paddingVertical: 10,
  },
  text: { flex: 1 },
});
