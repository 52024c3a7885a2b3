/*
 * Draws a grid of shortcuts, each of which calls open or show on the hub it is given. The layout
 * flag decides the grouping: one action per row with two panes, otherwise the prepared pairs. Both
 * shapes are arrays of rows, so one nested map draws either.
 */
import { StyleSheet, View } from 'react-native';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { SectionHeader } from '../../ui/SectionHeader';
import { Text } from '../../ui/Text';
import type { BusinessHub } from '../hub/businessHub';

/**
 * The hub is a parameter of go, so the table can live outside the component and be shared by all
 * renders. Labels must be unique: they key the buttons and, through the first of a row, the rows.
 * Five actions give rows of 2, 2 and 1; a seventh would make the last slice three wide.
 */
const QUICK_ACTIONS: [label: string, icon: string, go: (hub: BusinessHub) => void][] = [
  ['New Mission', 'target', (hub) => hub.open('mission', {})],
  ['Drop Discount', 'percent', (hub) => hub.open('mission', {})],
  ['Edit Storefront', 'layout', (hub) => hub.show('store')],
  ['View Reads', 'bar-chart-2', (hub) => hub.show('analytics')],
  ['Add Connect', 'link-2', (hub) => hub.show('ecosystem')],
];

/** Narrow layouts show two actions per row. */
const ACTION_PAIRS = [QUICK_ACTIONS.slice(0, 2), QUICK_ACTIONS.slice(2, 4), QUICK_ACTIONS.slice(4)];

/** Shortcuts to the most common actions of a business owner. */
export function QuickActions({ hub }: { hub: BusinessHub }) {
  const colors = useColors();
  return (
    <View>
      <SectionHeader title="Quick Moves" />
      <View style={styles.moves}>
        {(hub.isTwoPane ? QUICK_ACTIONS.map((move) => [move]) : ACTION_PAIRS).map((pair) => (
          <View key={pair[0][0]} style={styles.pair}>
            {pair.map(([label, icon, openAction]) => (
              <PressableScale
                key={label}
                accessibilityLabel={label}
                onPress={() => openAction(hub)}
                style={[styles.move, { backgroundColor: colors.fill }]}
              >
                <Icon name={icon} size={18} color="primaryInk" />
                <Text variant="row" style={styles.label}>
                  {label}
                </Text>
              </PressableScale>
            ))}
            {!hub.isTwoPane && pair.length === 1 && <View style={styles.free} />}
          </View>
        ))}
      </View>
    </View>
  );
}

/**
 * The free filler has the same flex as move, so a lone fifth action keeps half the width instead
 * of stretching across the row.
 */
const styles = StyleSheet.create({
  moves: { gap: SPACING.sm, marginTop: SPACING.xs },
  pair: { flexDirection: 'row', gap: SPACING.sm },
  free: { flex: 1 },
  move: {
    flex: 1,
    minWidth: 0,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    borderRadius: RADIUS.glass,
    padding: SPACING.md,
  },
  label: { flexShrink: 1 },
});
