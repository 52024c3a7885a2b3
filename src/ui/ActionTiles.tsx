import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useColors } from '../theme';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import { Text } from './Text';
import { useIsTextLarge } from './useIsTextLarge';

const TILES_PER_ROW = 4;

export interface TileAction {
  label: string;
  icon: string;
  material?: boolean;
  color?: string;
  /** Screen reader label, if the visible one isn't enough. */
  accessibilityLabel?: string;
  onPress: () => void;
}

interface ActionTilesProps {
  actions: readonly TileAction[];
  minHeight: number;
}

/** A grid of actions, each an icon above a label: four per row, or two with large text. */
export function ActionTiles({ actions, minHeight }: ActionTilesProps) {
  const colors = useColors();
  const perRow = useIsTextLarge() ? TILES_PER_ROW / 2 : TILES_PER_ROW;
  const rows = Array.from({ length: Math.ceil(actions.length / perRow) }, (_, index) =>
    actions.slice(index * perRow, (index + 1) * perRow),
  );
  return (
    <View style={styles.rows}>
      {rows.map((row) => (
        <View key={row[0].label} style={styles.row}>
          {row.map(({ label, icon, material, color, accessibilityLabel, onPress }) => (
            <PressableScale
              key={label}
              accessibilityLabel={accessibilityLabel ?? label}
              onPress={onPress}
              style={[styles.tile, { minHeight, backgroundColor: colors.fill }]}
            >
              <Icon
                name={icon}
                material={material}
                size={20}
                color={color ? colors.ink(color) : 'primaryInk'}
              />
              <Text variant="small" color="text" center numberOfLines={2} style={styles.label}>
                {label}
              </Text>
            </PressableScale>
          ))}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  rows: { gap: SPACING.sm },
  row: { flexDirection: 'row', gap: SPACING.sm },
  tile: {
    flex: 1,
    minWidth: 0,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.xs,
    borderRadius: RADIUS.input,
    paddingVertical: SPACING.sm,
  },
  // The negative letter spacing lets "Programme" fit into a quarter of the width of the narrowest phones.
  label: { fontWeight: '700', letterSpacing: -0.2 },
});
