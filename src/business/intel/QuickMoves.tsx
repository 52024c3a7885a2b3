/*
 * Draws a wrapping grid of shortcut buttons from a fixed table. Pressing one passes the current
 * hub to the function of that entry, which either opens a form or shows another section. When the
 * hub is beside other content, the buttons take the full width and stack.
 */
import { StyleSheet, View } from 'react-native';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { SectionHeader } from '../../ui/SectionHeader';
import { Text } from '../../ui/Text';
import type { Hub } from '../hub/hub';

/**
 * The functions receive the hub when pressed, not when the table is built, so one table at module
 * level serves every hub. Labels double as React keys and accessibility labels, so they must be
 * unique.
 */
const MOVES: [label: string, icon: string, go: (hub: Hub) => void][] = [
  ['New Mission', 'target', (hub) => hub.open('mission', {})],
  ['Drop Discount', 'percent', (hub) => hub.open('mission', {})],
  ['Edit Storefront', 'layout', (hub) => hub.show('store')],
  ['View Reads', 'bar-chart-2', (hub) => hub.show('analytics')],
  ['Add Connect', 'link-2', (hub) => hub.show('ecosystem')],
];

/** Short ways to what an owner does most. */
export function QuickMoves({ hub }: { hub: Hub }) {
  const roles = useRoles();
  return (
    <View>
      <SectionHeader title="Quick Moves" />
      <View style={styles.moves}>
        {MOVES.map(([label, icon, go]) => (
          <PressableScale
            key={label}
            accessibilityLabel={label}
            onPress={() => go(hub)}
            style={[styles.move, hub.isBeside && styles.alone, { backgroundColor: roles.fill }]}
          >
            <Icon name={icon} size={18} color="primaryInk" />
            <Text variant="row" style={styles.label}>
              {label}
            </Text>
          </PressableScale>
        ))}
      </View>
    </View>
  );
}

/**
 * Two buttons take 97.6% of the width, which leaves 2.4% for the gap between them. If the gap
 * needs more than that, the second button wraps to its own line.
 */
const styles = StyleSheet.create({
  moves: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm, marginTop: SPACING.xs },
  move: {
    // Two in a row; the last of an odd number keeps its width.
    width: '48.8%',
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    borderRadius: RADIUS.glass,
    padding: SPACING.md,
  },
  alone: { width: '100%' },
  label: { flexShrink: 1 },
});
