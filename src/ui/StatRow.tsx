/*
 * Shows several numbers with their labels as cells on one shared background. All cells have the
 * same contents and style; those with `onPress` become buttons with a chevron. The cells wrap to
 * further rows when their minimum widths don't fit.
 */
import { StyleSheet, View } from 'react-native';
import { useColors } from '../theme';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import { Text } from './Text';
import { useIsTextLarge } from './useIsTextLarge';

export type StatItem = {
  /**
   * Also the cell's React key, so labels must be unique within a row.
   */
  label: string;
  value: React.ReactNode;
  onPress?: () => void;
  /** Screen reader label of a pressable cell. */
  spoken?: string;
  color?: string;
  icon?: string;
};

interface StatRowProps {
  stats: readonly StatItem[];
  /** Allows more lines for long labels in narrow cells. */
  labelLines?: number;
}

export function StatRow({ stats, labelLines = 1 }: StatRowProps) {
  const colors = useColors();
  const isTextLarge = useIsTextLarge();
  // Later styles win, so large text raises the minimum width to 45%, which puts two cells in a
  // row. Otherwise single-line cells take at least 24%: four fit with 96%, a fifth wraps. With
  // more label lines and normal text, cells may shrink and their labels break instead.
  const cell = [styles.cell, labelLines === 1 && styles.whole, isTextLarge && styles.half];
  return (
    <View style={[styles.row, { backgroundColor: colors.fill }]}>
      {stats.map(({ label, value, onPress, spoken, color, icon }) => {
        // Built once for both kinds of cell, so that they look the same apart from the chevron.
        const inside = (
          <>
            {icon && <Icon name={icon} size={16} color="primaryInk" />}
            <Text variant="number" color={color ? colors.ink(color) : 'text'} numberOfLines={1}>
              {value}
            </Text>
            <View style={styles.label}>
              <Text variant="small" center numberOfLines={labelLines} style={styles.caption}>
                {label}
              </Text>
              {onPress && <Icon name="chevron-right" size={13} color="muted" />}
            </View>
          </>
        );
        // A value of 12 with the label "Friends" is read as "12 Friends". A React element can't be
        // turned into readable text, so without `spoken` only the label is read.
        return onPress ? (
          <PressableScale
            key={label}
            accessibilityLabel={spoken ?? (typeof value === 'object' ? label : `${value} ${label}`)}
            onPress={onPress}
            style={cell}
          >
            {inside}
          </PressableScale>
        ) : (
          <View key={label} style={cell}>
            {inside}
          </View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', borderRadius: 18 },
  cell: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    alignItems: 'center',
    gap: 2,
    paddingVertical: 12,
    borderRadius: 18,
  },
  // Equal parts of the row, or of two rows if a word needs more space.
  whole: { flexBasis: 'auto', flexShrink: 0, minWidth: '24%' },
  half: { minWidth: '45%' },
  label: { flexDirection: 'row', alignItems: 'center', maxWidth: '100%' },
  caption: { flexShrink: 1, fontWeight: '500' },
});
