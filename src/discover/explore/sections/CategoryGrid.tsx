import { StyleSheet, View } from 'react-native';
import { groupThousands, pluralize } from '../../../core/text/numbers';
import { TrendingManager } from '../../../data/ranking/trendingManager';
import { CATEGORY_CONFIG, CATEGORY_KEYS } from '../../../eventkit/categories';
import { alpha, RADIUS, ROW_GAP, useColors } from '../../../theme';
import { Icon } from '../../../ui/Icon';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { useIsTextLarge } from '../../../ui/useIsTextLarge';
import { ExploreBlock } from '../ExploreSectionBlock';
import { useExploreContext } from '../exploreContext';
import { useReadWithOfflineCopy } from '../useReadWithOfflineCopy';

const SHOWN_CATEGORIES = CATEGORY_KEYS.slice(0, 12);

/** Grid of the main categories with their number of upcoming events. */
export function CategoryGrid({ onSelect }: { onSelect: (key: string) => void }) {
  const { refreshKey, size } = useExploreContext();
  const { value: counts = {} } = useReadWithOfflineCopy(
    'counts',
    () => TrendingManager.fetchCategoryCounts(SHOWN_CATEGORIES),
    refreshKey,
  );
  const isTextLarge = useIsTextLarge();
  const tilesPerRow = size.isWide ? (isTextLarge ? 3 : 6) : isTextLarge ? 2 : 3;
  const width = (size.width - (tilesPerRow - 1) * ROW_GAP) / tilesPerRow;
  return (
    <ExploreBlock title="Browse by Category">
      <View style={styles.grid}>
        {SHOWN_CATEGORIES.map((key) => (
          <CategoryTile
            key={key}
            name={key}
            count={counts[key] ?? 0}
            width={width}
            onPress={() => onSelect(key)}
          />
        ))}
      </View>
    </ExploreBlock>
  );
}

interface CategoryTileProps {
  name: string;
  count: number;
  width: number;
  onPress: () => void;
}

function CategoryTile({ name, count, width, onPress }: CategoryTileProps) {
  const colors = useColors();
  const { label, icon, color: categoryColor } = CATEGORY_CONFIG[name];
  const color = name === 'all' ? colors.primary : categoryColor;
  const ink = colors.softInk(color);
  return (
    <PressableScale
      accessibilityLabel={`${label} category${count > 0 ? `, ${pluralize(count, 'event')}` : ''}`}
      onPress={onPress}
      style={[styles.cell, { width, backgroundColor: alpha(color, 0.12), borderColor: alpha(color, 0.3) }]}
    >
      <View style={styles.top}>
        <Icon name={icon} size={20} color={ink} />
        {count > 0 && (
          <Text variant="row" color={ink} numberOfLines={1} style={styles.count}>
            {groupThousands(count)}
          </Text>
        )}
      </View>
      <Text variant="label" numberOfLines={2}>
        {label}
      </Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: ROW_GAP },
  cell: {
    minHeight: 85,
    justifyContent: 'space-between',
    gap: 6,
    padding: ROW_GAP,
    borderRadius: RADIUS.input,
    borderWidth: 1,
  },
  top: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  count: { fontWeight: '800', fontVariant: ['tabular-nums'] },
});
