// Renders rarely or is a leaf: compiled memoisation would only add code to the first download.
'use no memo';

import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { RADIUS, useColors } from '../theme';
import { Icon } from './Icon';
import { Text } from './Text';

export type PictureLabelProps = {
  label: string;
  icon?: string;
  /** A dot and the text in this colour. */
  color?: string;
  lines?: number;
  style?: StyleProp<ViewStyle>;
};

/** A few words on a picture. */
export function PictureLabel({ label, icon, color, lines = 1, style }: PictureLabelProps) {
  const colors = useColors();
  const ink = color ? colors.scrimInk(color) : '#ffffff';
  return (
    <View style={[styles.label, { backgroundColor: colors.scrim }, style]}>
      {color && <View style={[styles.dot, { backgroundColor: ink }]} />}
      {icon && <Icon name={icon} size={13} color={ink} />}
      <Text variant="over" color={ink} numberOfLines={lines} style={styles.text}>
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
