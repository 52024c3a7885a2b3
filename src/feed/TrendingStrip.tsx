import { ScrollView, StyleSheet, View } from 'react-native';
import { storageThumb } from '../core/text/thumb';
import type { TrendingItem } from '../data/ranking/trendingManager';
import { RADIUS, RING, ROW_GAP, useRoles } from '../theme';
import { gradient } from '../ui/gradient';
import { Icon } from '../ui/Icon';
import { SmartImage } from '../ui/media/SmartImage';
import { FadeInView } from '../ui/motion/FadeInView';
import { PressableScale } from '../ui/PressableScale';
import { SectionHeader } from '../ui/SectionHeader';
import { Text } from '../ui/Text';
import { useFeedShared, useStrips } from './feedContext';
import { TrendingMissing } from './TrendingMissing';
import { useTrendingRow } from './useTrendingRow';

const TILES = 6;
const STEP_MS = 60;
const SHADE = gradient('linear-gradient(180deg, rgba(0,0,0,0.1) 40%, rgba(0,0,0,0.85))');

/** What everybody talks about, as a strip of pictures. */
export default function TrendingStrip() {
  const { space } = useFeedShared();
  const { trending, feed } = useStrips();
  const { rows, onPress, onSeeAll } = trending;
  if (!rows.length) return <TrendingMissing feed={feed} />;
  const width = Math.round(Math.min(210, 0.56 * (space.width + 2 * space.bleed)));
  const height = Math.round(width * 0.62);
  return (
    <>
      <SectionHeader
        title="Trending Now"
        style={styles.title}
        action={{ label: 'See all', onPress: onSeeAll }}
      />
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        style={{ marginHorizontal: -space.bleed, marginVertical: -RING }}
        contentContainerStyle={[styles.strip, { paddingHorizontal: space.bleed }]}
      >
        {rows.slice(0, TILES).map((row, at) => (
          <FadeInView key={row.event_id ?? at} direction="left" delay={at * STEP_MS}>
            <Tile row={row} leads={at < 3} size={{ width, height }} onPress={() => onPress(row)} />
          </FadeInView>
        ))}
      </ScrollView>
    </>
  );
}

interface TileProps {
  row: TrendingItem;
  leads: boolean;
  size: { width: number; height: number };
  onPress: () => void;
}

function Tile({ row, leads, size, onPress }: TileProps) {
  const roles = useRoles();
  const { name, going } = useTrendingRow(row);
  const count = `${going} Locked In`;
  const badge = leads ? roles.primary : 'rgba(0,0,0,0.6)';
  return (
    <PressableScale
      accessibilityLabel={`${name}, ${count}`}
      onPress={onPress}
      style={[styles.tile, size, { backgroundColor: roles.fill }]}
    >
      {!!row.image && (
        <SmartImage source={storageThumb(row.image, 480, 300)} style={StyleSheet.absoluteFill} />
      )}
      <View style={[StyleSheet.absoluteFill, SHADE]} />
      <View style={[styles.badge, { backgroundColor: badge }]}>
        <Icon name="trending-up" size={14} color={roles.on(badge)} />
      </View>
      <Text variant="row" color="#ffffff" numberOfLines={2} style={styles.name}>
        {name}
      </Text>
      <View style={styles.count}>
        <Icon name="zap" size={13} color="#ffffff" />
        <Text variant="small" color="#ffffff">
          {count}
        </Text>
      </View>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  title: { marginTop: 0 },
  strip: { gap: ROW_GAP, paddingVertical: RING },
  tile: {
    borderRadius: RADIUS.glass,
    overflow: 'hidden',
    justifyContent: 'flex-end',
    padding: 12,
    gap: 2,
  },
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
});
