import { StyleSheet, View } from 'react-native';
import { counted, grouped } from '../../../core/text/grouped';
import { TrendingManager } from '../../../data/ranking/trendingManager';
import { CATEGORY_CONFIG, CATEGORY_KEYS } from '../../../eventkit/categories';
import { alpha, RADIUS, ROW_GAP, useRoles } from '../../../theme';
import { Icon } from '../../../ui/Icon';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { useLargeText } from '../../../ui/useLargeText';
import { Block } from '../Block';
import { useExploreShared } from '../exploreContext';
import { useLastShown } from '../useLastShown';

const KEYS = CATEGORY_KEYS.slice(0, 12);

/** All kinds of events, with how many are coming. */
export function Categories({ onSelect }: { onSelect: (key: string) => void }) {
  const { turn, size } = useExploreShared();
  const { value: counts = {} } = useLastShown(
    'counts',
    () => TrendingManager.fetchCategoryCounts(KEYS),
    turn,
  );
  const isTextLarge = useLargeText();
  const inRow = size.isWide ? (isTextLarge ? 3 : 6) : isTextLarge ? 2 : 3;
  const width = (size.width - (inRow - 1) * ROW_GAP) / inRow;
  return (
    <Block title="Browse by Category">
      <View style={styles.grid}>
        {KEYS.map((key) => (
          <Cell key={key} name={key} count={counts[key] ?? 0} width={width} onPress={() => onSelect(key)} />
        ))}
      </View>
    </Block>
  );
}

interface CellProps {
  name: string;
  count: number;
  width: number;
  onPress: () => void;
}

function Cell({ name, count, width, onPress }: CellProps) {
  const roles = useRoles();
  const { label, icon, color: own } = CATEGORY_CONFIG[name];
  const color = name === 'all' ? roles.primary : own;
  const ink = roles.softInk(color);
  return (
    <PressableScale
      accessibilityLabel={`${label} category${count > 0 ? `, ${counted(count, 'event')}` : ''}`}
      onPress={onPress}
      style={[styles.cell, { width, backgroundColor: alpha(color, 0.12), borderColor: alpha(color, 0.3) }]}
    >
      <View style={styles.top}>
        <Icon name={icon} size={20} color={ink} />
        {count > 0 && (
          <Text variant="row" color={ink} numberOfLines={1} style={styles.count}>
            {grouped(count)}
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
