/*
 * Lays out rating, trust score, finished jobs and service type as a grid of tiles, with colours
 * taken from useRoles. Data flows one way, from the props through the four calls into the shared
 * tile, and nothing is fetched or remembered here.
 */
import { StyleSheet, View } from 'react-native';
import type { ProviderStats } from '../../data/business/analyticsManager';
import { GOLD, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

interface TileProps {
  icon: string;
  /**
   * Handed on to Icon unchanged; only the star sets it.
   */
  material?: boolean;
  color: string;
  /**
   * Counts and scores come as numbers, the service type as a word, so the tile must cope with
   * both.
   */
  value: string | number;
  label: string;
}

/** How a provider stands, in four figures. */
export function ProviderTiles({ stats, score }: { stats: ProviderStats; score: number }) {
  // Fixed colours such as GOLD pass through roles.ink before they reach an icon, while "muted" is
  // handed over by name.
  const roles = useRoles();
  const { avgRating, reviewCount, completedCount, serviceType } = stats;
  return (
    <View style={styles.tiles}>
      <Tile
        icon="star"
        material
        color={roles.ink(GOLD)}
        value={avgRating}
        label={`Avg Rating (${reviewCount})`}
      />
      <Tile icon="shield" color={roles.ink('#06b6d4')} value={score} label="Integrity Score" />
      <Tile
        icon="check-circle"
        color={roles.ink(roles.success)}
        value={completedCount}
        label="Gigs Completed"
      />
      <Tile icon="tool" color="muted" value={serviceType} label="Service Class" />
    </View>
  );
}

/**
 * Text size depends on length: a rating like 4.8 has 3 characters and stays large, while anything
 * from 8 characters up gets the smaller word style to leave room beside the icon.
 */
function Tile({ icon, material, color, value, label }: TileProps) {
  const roles = useRoles();
  return (
    <View style={[styles.tile, { backgroundColor: roles.fill }]}>
      <View style={styles.line}>
        <Icon name={icon} material={material} size={18} color={color} />
        <Text
          variant="number"
          numberOfLines={1}
          style={[styles.value, String(value).length > 7 && styles.word]}
        >
          {value}
        </Text>
      </View>
      <Text variant="caption">{label}</Text>
    </View>
  );
}

/**
 * The value may shrink inside its line, so a long word is shortened rather than pushed out of the
 * tile. The 40% basis puts two tiles in a row, and flexGrow shares out the space left over.
 */
const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: ROW_GAP },
  tile: { flexGrow: 1, flexBasis: '40%', borderRadius: RADIUS.glass, padding: SPACING.md, gap: SPACING.xs },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  value: { flexShrink: 1 },
  word: { fontSize: 15 },
});
