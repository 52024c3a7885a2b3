/*
 * Draws the side column as a scroll view of its own: first the strips marked for it, then up to
 * six trending events as compact rows. The strips read the same feed context as in the list, but
 * get a copy whose space is replaced by this column's layout, so they size themselves to it.
 * Trending rows, their press handler and the feed's error state come from the strips context. Each
 * row turns its event into a title and details and hands them to EventRow.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import type { TrendingItem } from '../data/ranking/trendingList';
import { EventRow } from '../eventkit/EventRow';
import { useCityIfElsewhere } from '../eventkit/locationText';
import { useTrendingItemText } from '../eventkit/useTrendingItemText';
import { COLUMN_WIDTH, ROW_GAP, useColors } from '../theme';
import { ColumnWidthContext } from '../ui/Column';
import { Icon } from '../ui/Icon';
import { SectionHeader } from '../ui/SectionHeader';
import { Text } from '../ui/Text';
import { LazyStrip } from './FeedStripRow';
import { FLOATING_BUTTONS_HEIGHT } from './FloatingFeedButtons';
import type { FeedColumnLayout } from './feedColumnLayout';
import { FeedContext, useFeedContext, useStripsContext } from './feedContext';
import { FEED_STRIPS, isForAudience } from './feedStrips';
import { TrendingErrorNotice } from './TrendingErrorNotice';

/** Layout for strips in this column: they don't extend beyond its edges. */
const SIDE_COLUMN_LAYOUT: FeedColumnLayout = {
  width: COLUMN_WIDTH.side,
  left: 0,
  bleed: 0,
  side: null,
  first: null,
};

/** Shows the side column of wide windows with friends and trending events. */
export default function FeedSideColumn({ left }: { left: number }) {
  const feedContext = useFeedContext();
  const { trending, feed } = useStripsContext();
  const { rows, onPress, onSeeAll } = trending;
  // The trending strip is left out because its events are drawn as rows below; it would otherwise
  // show them twice. The order of FEED_STRIPS is kept.
  const people = FEED_STRIPS.filter(
    ({ isInSideColumn, key, only }) =>
      isInSideColumn && key !== 'trending' && isForAudience(only, feedContext.userId),
  );
  // The header needs rows, but the error notice stands outside that condition: it can still appear
  // when loading failed and the list is empty. An event without an id is keyed by its index.
  return (
    <ScrollView
      role="complementary"
      showsVerticalScrollIndicator={false}
      style={[styles.column, { left }]}
      contentContainerStyle={styles.content}
    >
      <FeedContext value={{ ...feedContext, space: SIDE_COLUMN_LAYOUT }}>
        <ColumnWidthContext value={COLUMN_WIDTH.side}>
          {people.map((strip) => (
            <LazyStrip key={strip.key} strip={strip} />
          ))}
        </ColumnWidthContext>
      </FeedContext>
      {rows.length > 0 && (
        <SectionHeader title="Trending Now" action={{ label: 'See all', onPress: onSeeAll }} />
      )}
      <TrendingErrorNotice feed={feed} />
      {rows.slice(0, 6).map((row, index) => (
        <SideTrendingRow
          key={row.event_id ?? index}
          row={row}
          isTopThree={index < 3}
          onPress={() => onPress(row)}
        />
      ))}
    </ScrollView>
  );
}

/**
 * A component of its own, because it calls hooks per event. Called inside the map above, their
 * number would change with the number of rows.
 */
function SideTrendingRow({
  row,
  isTopThree,
  onPress,
}: {
  row: TrendingItem;
  isTopThree: boolean;
  onPress: () => void;
}) {
  const colors = useColors();
  const { name, going } = useTrendingItemText(row);
  // An empty city is filtered out, so 12 people give "12 Locked In" alone, or "12 Locked In ·
  // Leeds" with a city. The accessibility label joins the same parts with commas after the name.
  const details = [`${going} Locked In`, useCityIfElsewhere(row)].filter(Boolean);
  return (
    <EventRow
      title={name}
      picture={row.image}
      label={[name, ...details].join(', ')}
      onPress={onPress}
      end={
        <View style={[styles.badge, { backgroundColor: isTopThree ? colors.tint : colors.fill }]}>
          <Icon name="trending-up" size={14} color={isTopThree ? 'primaryInk' : 'muted'} />
        </View>
      }
    >
      <Icon name="check-circle" size={13} color="primaryInk" />
      <Text variant="small" color="muted" numberOfLines={1} style={styles.details}>
        {details.join(' · ')}
      </Text>
    </EventRow>
  );
}

const styles = StyleSheet.create({
  column: { position: 'absolute', top: 0, bottom: 0, width: COLUMN_WIDTH.side },
  content: { gap: ROW_GAP, paddingTop: ROW_GAP, paddingBottom: FLOATING_BUTTONS_HEIGHT },
  details: { flexShrink: 1 },
  badge: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
});
