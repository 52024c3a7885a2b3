import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { storageThumb } from '../../core/text/thumb';
import type { TrendingItem } from '../../data/ranking/trendingList';
import { useCityIfElsewhere } from '../../eventkit/locationText';
import { useTrendingItemText } from '../../eventkit/useTrendingItemText';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface Props {
  row: TrendingItem;
  isTopThree: boolean;
  /** Size of the picture. */
  size: { width: number; height: number };
  onPress: () => void;
}

/** Trending item in the style of an event tile. */
export function TrendingCard({ row, isTopThree, size, onPress }: Props) {
  const colors = useColors();
  const { name, going } = useTrendingItemText(row);
  const locked = `${groupThousands(going)} Locked In`;
  const city = useCityIfElsewhere(row);
  return (
    <PressableScale
      accessibilityLabel={[name, locked, city].filter(Boolean).join(', ')}
      scaleTo={0.98}
      onPress={onPress}
      style={[styles.tile, { width: size.width }]}
    >
      <SmartImage
        source={storageThumb(row.image, 480, Math.round((480 * size.height) / size.width))}
        style={[size, styles.picture]}
      />
      <View style={styles.line}>
        <View style={[styles.badge, { backgroundColor: isTopThree ? colors.primary : colors.fillStrong }]}>
          <Icon name="trending-up" size={13} color={isTopThree ? 'onPrimary' : 'text'} />
        </View>
        <Text variant="caption" numberOfLines={1} style={styles.locked}>
          {locked}
        </Text>
      </View>
      <Text variant="cardBody" numberOfLines={2} style={styles.title}>
        {name}
      </Text>
      {!!city && (
        <Text variant="caption" numberOfLines={1}>
          {city}
        </Text>
      )}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  tile: { gap: SPACING.xs, borderRadius: RADIUS.glass },
  picture: { borderRadius: RADIUS.glass, marginBottom: SPACING.xs },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  badge: { width: 20, height: 20, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  locked: { flexShrink: 1 },
  title: { lineHeight: 18, fontWeight: '700' },
});
