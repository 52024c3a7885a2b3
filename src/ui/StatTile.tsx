/*
 * Draws a tile with a tinted icon and a label at the top, a large value below, and an optional
 * note.
 */
import { StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../theme';
import { Icon } from './Icon';
import { Text } from './Text';

/**
 * `color` tints only the icon and its square; the value arrives as finished text.
 */
interface StatTileProps {
  icon: string;
  color: string;
  label: string;
  value: string;
  note?: string;
  /** Highlights one of the page's two main numbers. */
  isLeading?: boolean;
  /** Shows the label without capitals, for long labels. */
  isPlain?: boolean;
}

/** A number with its label. */
export function StatTile({ icon, color, label, value, note, isLeading, isPlain }: StatTileProps) {
  const colors = useColors();
  // A value too long for its single line is set smaller instead of being cut off at once. The
  // explicit role has it announced as text although it uses the title variant.
  return (
    <View style={[styles.tile, { backgroundColor: colors.fill }]}>
      <View style={styles.head}>
        <View style={[styles.sign, { backgroundColor: colors.soft(color) }]}>
          <Icon name={icon} size={15} color={colors.softInk(color)} />
        </View>
        <Text variant={isPlain ? 'caption' : 'over'} numberOfLines={2} style={styles.label}>
          {label}
        </Text>
      </View>
      <Text
        variant="title"
        accessibilityRole="text"
        numberOfLines={1}
        adjustsFontSizeToFit
        style={isLeading && styles.leading}
      >
        {value}
      </Text>
      {!!note && <Text variant="caption">{note}</Text>}
    </View>
  );
}

/**
 * Without a minimum width, tiles side by side can share the row equally whatever their contents.
 * `leading` replaces the variant's font size and line height together, so that the larger digits
 * fit their line.
 */
const styles = StyleSheet.create({
  tile: { flex: 1, minWidth: 0, borderRadius: 14, padding: SPACING.md, gap: SPACING.xs },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  sign: { width: 26, height: 26, borderRadius: 6, alignItems: 'center', justifyContent: 'center' },
  label: { flex: 1, minWidth: 0 },
  leading: { fontSize: 32, lineHeight: 36 },
});
