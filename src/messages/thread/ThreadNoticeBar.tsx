/*
 * Draws a one-row notice with an icon and a text, announced by screen readers as a status.
 */
import { StyleSheet, View } from 'react-native';
import { GUTTER, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { ThreadNotice } from './thread';

/** Explains why writing is disabled or limited; stays visible while scrolling. */
export function ThreadNoticeBar({ icon, text, isError }: ThreadNotice) {
  const colors = useColors();
  // Icon and text share this color. An error passes the danger color through `colors.ink`,
  // anything else uses the muted theme color.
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
