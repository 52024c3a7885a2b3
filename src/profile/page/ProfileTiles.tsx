/*
 * Offers the user's shortcuts to other screens as a grid of tiles, with a row for the path map
 * below if that feature is on. A table describes the tiles; closed ones are filtered out, and the
 * rest get a press handler made from their screen and props.
 */
import { StyleSheet, View } from 'react-native';
import { feature, LAUNCH_MINIMAL } from '../../core/settings/features';
import { RoyalGovernance } from '../../data/economy/royalGovernance';
import { openWallet } from '../../shell/openWallet';
import { openScreen, type ScreenName } from '../../shell/screens';
import { GOLD, SPACING } from '../../theme';
import { ActionTiles, type TileAction } from '../../ui/ActionTiles';
import { ListRow } from '../../ui/ListRow';
import { useSearchRadius } from '../settings/searchRadius';

const TILE_HEIGHT = 64;

/**
 * Leaves out onPress, because the handler is only added when the table is turned into actions.
 */
interface ScreenTile extends Omit<TileAction, 'onPress'> {
  screen: ScreenName;
  props?: object;
  /** False until the feature is launched and the user has enough points. */
  isOpen?: boolean;
}

export function ProfileTiles({ score }: { score: number }) {
  const [nearKm] = useSearchRadius();
  const launched = !LAUNCH_MINIMAL;
  // Four tiles are always there. Wallet and Hub need the launch, and Council also a score of at
  // least MIN_EQUITY_FOR_VOTE, so a launched app shows six or seven.
  const tiles: ScreenTile[] = [
    { screen: 'findMe', icon: 'user-check', label: 'Find Me' },
    { screen: 'directory', icon: 'users', label: 'Find Them', props: { nearKm } },
    { screen: 'whoWasThere', icon: 'clock', label: 'History' },
    { screen: 'crossedPaths', icon: 'shuffle', label: 'Crossed' },
    { screen: 'wallet', icon: 'wallet-outline', material: true, label: 'Wallet', isOpen: launched },
    { screen: 'providerHub', icon: 'briefcase', label: 'Hub', isOpen: launched },
    {
      screen: 'council',
      icon: 'shield',
      label: 'Council',
      color: GOLD,
      isOpen: launched && score >= RoyalGovernance.MIN_EQUITY_FOR_VOTE,
    },
  ];
  // A tile without isOpen counts as open.
  const actions = tiles
    .filter(({ isOpen = true }) => isOpen)
    .map(({ screen, props = {}, ...tile }) => ({
      ...tile,
      // The wallet has its own way in and takes no props from the table. The cast is needed
      // because props is typed as a plain object, while openScreen expects the props of the
      // particular screen.
      onPress: () => (screen === 'wallet' ? void openWallet() : openScreen(screen, props as never)),
    }));
  return (
    <View style={styles.rows}>
      <ActionTiles actions={actions} minHeight={TILE_HEIGHT} />
      {feature('pathMap') && (
        <ListRow
          icon="map"
          title="My Path Map"
          value="Digital footprint"
          onPress={() => openScreen('pathMap', {})}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({ rows: { gap: SPACING.sm } });
