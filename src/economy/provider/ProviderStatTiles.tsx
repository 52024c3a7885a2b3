/*
 * Sums up a provider in four tiles: average rating, trust score, finished jobs and type of
 * service. The outer component picks the figures and icon colours, and the inner one gives them a
 * common look. Both only draw what they are passed, so the stats and the score must be loaded
 * beforehand.
 */
import { StyleSheet, View } from 'react-native';
import type { ProviderStats } from '../../data/business/analyticsManager';
import { GOLD, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

interface ProviderStatTileProps {
  icon: string;
  material?: boolean;
  /**
   * Tints the icon only; it takes a finished colour as well as a theme name such as "muted".
   */
  color: string;
  value: string | number;
  label: string;
}

export function ProviderStatTiles({ stats, score }: { stats: ProviderStats; score: number }) {
  const colors = useColors();
  const { avgRating, reviewCount, completedCount, serviceType } = stats;
  return (
    <View style={styles.tiles}>
      <ProviderStatTile
        icon="star"
        material
        color={colors.ink(GOLD)}
        value={avgRating}
        label={`Avg Rating (${reviewCount})`}
      />
      <ProviderStatTile icon="shield" color={colors.ink('#06b6d4')} value={score} label="Integrity Score" />
      <ProviderStatTile
        icon="check-circle"
        color={colors.ink(colors.success)}
        value={completedCount}
        label="Gigs Completed"
      />
      <ProviderStatTile icon="tool" color="muted" value={serviceType} label="Service Class" />
    </View>
  );
}

/**
 * The value may be a number, which has no length, so it is turned into text to be measured. Up to
 * 7 characters keep the large figure style; a word of 8, such as "Plumbing", drops to the smaller
 * size, and what still doesn't fit its single line is cut off.
 */
function ProviderStatTile({ icon, material, color, value, label }: ProviderStatTileProps) {
  const colors = useColors();
  return (
    <View style={[styles.tile, { backgroundColor: colors.fill }]}>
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
 * With a basis of 40% two tiles claim 80% of a row and a third would exceed it, so four tiles wrap
 * into two rows and grow to fill them.
 */
const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: ROW_GAP },
  tile: { flexGrow: 1, flexBasis: '40%', borderRadius: RADIUS.glass, padding: SPACING.md, gap: SPACING.xs },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  value: { flexShrink: 1 },
  word: { fontSize: 15 },
});
