// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { RADIUS, useColors } from '../theme';
import { Icon } from './Icon';
import { Text } from './Text';

export type PictureLabelProps = {
  label: string;
  icon?: string;
  /** Colour of the text and of a dot before it. */
  color?: string;
  maxLines?: number;
  style?: StyleProp<ViewStyle>;
};

export function PictureLabel({ label, icon, color, maxLines = 1, style }: PictureLabelProps) {
  const colors = useColors();
  const ink = color ? colors.scrimInk(color) : '#ffffff';
  return (
    <View style={[styles.label, { backgroundColor: colors.scrim }, style]}>
      {color && <View style={[styles.dot, { backgroundColor: ink }]} />}
      {icon && <Icon name={icon} size={13} color={ink} />}
      <Text variant="over" color={ink} numberOfLines={maxLines} style={styles.text}>
        {label}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  label: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 6,
    minHeight: 24,
    maxWidth: '100%',
    paddingHorizontal: 8,
    borderRadius: RADIUS.badge,
    pointerEvents: 'none',
  },
  dot: { width: 7, height: 7, borderRadius: 4 },
  text: { flexShrink: 1 },
});
