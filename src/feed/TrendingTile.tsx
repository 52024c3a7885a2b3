/*
 * Draws one trending event as a pressable picture with a badge in the corner and its name and
 * details at the bottom. The caller decides the size and whether the event counts as one of the
 * top three. The visible details and the accessibility label are built from the same parts, so
 * both say the same.
 */
import { StyleSheet, View } from 'react-native';
import { storageThumb } from '../core/text/thumb';
import type { TrendingItem } from '../data/ranking/trendingList';
import { useCityIfElsewhere } from '../eventkit/locationText';
import { useTrendingItemText } from '../eventkit/useTrendingItemText';
import { RADIUS, useColors } from '../theme';
import { Icon } from '../ui/Icon';
import { SmartImage } from '../ui/media/SmartImage';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';

interface TrendingTileProps {
  row: TrendingItem;
  isTopThree: boolean;
  size: { width: number; height: number };
  onPress: () => void;
}

/** Shows a trending event as a picture. */
export function TrendingTile({ row, isTopThree, size, onPress }: TrendingTileProps) {
  const colors = useColors();
  const { name, going } = useTrendingItemText(row);
  // The city drops out if it is empty; the number of people stays, even at 0.
  const details = [`${going} Locked In`, useCityIfElsewhere(row)].filter(Boolean);
  // The icon's colour is computed from this value by colors.on, so it must remain a colour which
  // that function can read.
  const badge = isTopThree ? colors.primary : 'rgba(0,0,0,0.6)';
  // Without an image the fill colour remains as the ground. The thumbnail's 480 by 300 is close to
  // the shape that TrendingStrip gives the tile: 0.625 against 0.62.
  return (
    <PressableScale
      accessibilityLabel={[name, ...details].join(', ')}
      onPress={onPress}
      style={[styles.tile, size, { backgroundColor: colors.fill }]}
    >
      {!!row.image && (
        <SmartImage source={storageThumb(row.image, 480, 300)} style={StyleSheet.absoluteFill} />
      )}
      <View style={[styles.badge, { backgroundColor: badge }]}>
        <Icon name="trending-up" size={14} color={colors.on(badge)} />
      </View>
      {/* Use an opaque background: the text of a poster would be visible through a transparent one. */}
      <View style={styles.foot}>
        <Text variant="row" color="#ffffff" numberOfLines={2} style={styles.name}>
          {name}
        </Text>
        <View style={styles.count}>
          <Icon name="check-circle" size={13} color="#ffffff" />
          <Text variant="small" color="#ffffff" numberOfLines={1} style={styles.facts}>
            {details.join(' · ')}
          </Text>
        </View>
      </View>
    </PressableScale>
  );
}

/**
 * Picture and badge are positioned absolutely, so the foot is the only child in the flow and
 * flex-end puts it at the bottom. The hidden overflow cuts the picture to the rounded corners.
 */
const styles = StyleSheet.create({
  tile: {
    borderRadius: RADIUS.glass,
    overflow: 'hidden',
    justifyContent: 'flex-end',
  },
  foot: { paddingHorizontal: 12, paddingVertical: 8, gap: 2, backgroundColor: 'rgba(0,0,0,0.94)' },
  badge: {
    position: 'absolute',
    top: 10,
    left: 10,
    width: 28,
    height: 28,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
  },
  name: { fontWeight: '800', lineHeight: 18 },
  count: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  facts: { flexShrink: 1 },
});
