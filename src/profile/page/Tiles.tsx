/*
 * Shows the user's ways to other parts of the app as tiles in even rows, below an optional row for
 * the path map. A table lists the candidates; those that are closed or have no door are dropped,
 * and the rest are cut into rows whose length depends on the column width and on how many remain.
 * Pressing a tile opens its door with the values given in the table, except for the wallet, which
 * has its own function.
 */
import { StyleSheet, View } from 'react-native';
import { feature, LAUNCH_MINIMAL } from '../../core/settings/features';
import { RoyalGovernance } from '../../data/economy/royalGovernance';
import { type DoorName, hasDoor, openDoor } from '../../shell/doors';
import { openWallet } from '../../shell/openWallet';
import { GOLD, RADIUS, SPACING, useRoles } from '../../theme';
import { useColumn } from '../../ui/Column';
import { Icon } from '../../ui/Icon';
import { ListRow } from '../../ui/ListRow';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useRadius } from '../settings/radius';

/** From this width on, four stand side by side. */
const FOUR_FROM = 600;

interface Tile {
  /**
   * Also the React key of the tile and, for the first tile of a row, of that row, so no door may
   * be listed twice.
   */
  door: DoorName;
  icon: string;
  material?: boolean;
  label: string;
  /**
   * Replaces the label for screen readers where the short label says too little.
   */
  spoken?: string;
  /**
   * Tints only the icon, after passing through roles.ink; without it the icon is primaryInk.
   */
  color?: string;
  /** What the door is opened with. */
  given?: object;
  /** Waits for its launch, or for points. */
  isOpen?: boolean;
}

/** The ways on from the own page. */
export function Tiles({ score }: { score: number }) {
  const roles = useRoles();
  const [nearKm] = useRadius();
  // Measures the column and not the screen, so a narrow column on a large screen still gets two
  // tiles per row.
  const isWide = useColumn() >= FOUR_FROM;
  const launched = !LAUNCH_MINIMAL;
  // Order matters, as the rows are filled from this list from left to right. Without the launch,
  // Wallet, Hub and Council are missing, which leaves six of nine; after it, Council still waits
  // for the score.
  const all: Tile[] = [
    { door: 'findMe', icon: 'user-check', label: 'Find Me' },
    { door: 'directory', icon: 'users', label: 'Find Them', given: { nearKm } },
    { door: 'whoWasThere', icon: 'clock', label: 'History' },
    { door: 'crossedPaths', icon: 'shuffle', label: 'Crossed' },
    { door: 'wallet', icon: 'wallet-outline', material: true, label: 'Wallet', isOpen: launched },
    { door: 'myTickets', icon: 'ticket-outline', material: true, label: 'Tickets', spoken: 'My Tickets' },
    { door: 'providerHub', icon: 'briefcase', label: 'Hub', isOpen: launched },
    {
      door: 'council',
      icon: 'shield',
      label: 'Council',
      color: GOLD,
      isOpen: launched && score >= RoyalGovernance.MIN_EQUITY_FOR_VOTE,
    },
    { door: 'settings', icon: 'settings', label: 'Settings' },
  ];
  // Leaving out isOpen means open. This must run before the row length is chosen, which depends on
  // the number of tiles that remain.
  const tiles = all.filter(({ door, isOpen = true }) => isOpen && hasDoor(door));
  // Six or nine fill rows of three.
  const inRow = !isWide ? 2 : tiles.length % 4 && tiles.length % 3 === 0 ? 3 : 4;
  // In a wide column, six tiles give 6 % 4 = 2 and 6 % 3 = 0, hence two rows of three. Eight give
  // two rows of four, and seven a row of four and one of three. Rounding up keeps the incomplete
  // last row, and slice simply ends with the list.
  const rows = Array.from({ length: Math.ceil(tiles.length / inRow) }, (_, at) =>
    tiles.slice(at * inRow, (at + 1) * inRow),
  );
  // Reading row[0] is fine because no row is ever empty; without tiles there are no rows at all.
  // The cast on given is needed as its type is a plain object, while openDoor expects what the
  // particular door takes.
  return (
    <View style={styles.rows}>
      {feature('pathMap') && hasDoor('pathMap') && (
        <ListRow
          icon="map"
          title="My Path Map"
          value="Digital footprint"
          onPress={() => openDoor('pathMap', {})}
        />
      )}
      {rows.map((row) => (
        <View key={row[0].door} style={styles.row}>
          {row.map(({ door, icon, material, label, spoken, color, given = {} }) => (
            <PressableScale
              key={door}
              accessibilityLabel={spoken ?? label}
              onPress={() => (door === 'wallet' ? void openWallet() : openDoor(door, given as never))}
              style={[styles.tile, { backgroundColor: roles.fill }]}
            >
              <Icon
                name={icon}
                material={material}
                size={18}
                color={color ? roles.ink(color) : 'primaryInk'}
              />
              <Text variant="row" numberOfLines={1} style={styles.label}>
                {label}
              </Text>
            </PressableScale>
          ))}
        </View>
      ))}
    </View>
  );
}

/**
 * Tiles share a row equally whatever their labels, because flex is 1 and minWidth is 0. In an
 * incomplete last row they grow to fill the width. A label that is too long shrinks and is cut to
 * one line.
 */
const styles = StyleSheet.create({
  rows: { gap: SPACING.sm },
  row: { flexDirection: 'row', gap: SPACING.sm },
  tile: {
    flex: 1,
    minWidth: 0,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
    borderRadius: RADIUS.glass,
    paddingHorizontal: SPACING.sm,
  },
  label: { flexShrink: 1 },
});
