// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { on, useColors } from '../theme';
import { Text } from './Text';

export type BadgeProps = {
  /** Numbers above 99 show "99+", 0 hides the badge, and no value shows a dot. */
  count?: number | string;
  color?: string;
  /** Grey, for items that don't need attention yet. */
  quiet?: boolean;
  /** Places the badge at the top right corner of its parent. */
  corner?: boolean;
  style?: StyleProp<ViewStyle>;
};

export function Badge({ count, color, quiet, corner, style }: BadgeProps) {
  const colors = useColors();
  const background = quiet ? colors.fillStrong : (color ?? colors.dangerSolid);
  if (count === 0 || count === '') return null;
  if (count === undefined) {
    return <View style={[styles.dot, { backgroundColor: background }, corner && styles.dotCorner, style]} />;
  }
  return (
    <View style={[styles.badge, { backgroundColor: background }, corner && styles.corner, style]}>
      <Text color={quiet ? 'muted' : on(background)} allowFontScaling={false} style={styles.text}>
        {typeof count === 'number' && count > 99 ? '99+' : count}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: {
    minWidth: 18,
    height: 18,
    borderRadius: 9,
    paddingHorizontal: 5,
    alignItems: 'center',
    justifyContent: 'center',
  },
  corner: { position: 'absolute', top: -6, right: -8 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  dotCorner: { position: 'absolute', top: -2, right: -2 },
  text: { fontSize: 11, lineHeight: 14, fontWeight: '800' },
});
