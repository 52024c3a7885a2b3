/*
 * Lays out a scrolling column beside the feed, with strips above and a short trending list below.
 * Its data comes from the same contexts as the feed's, so it loads nothing itself. The strips are
 * rendered inside a replaced feed context and column width, which makes them measure against this
 * column. Trending rows stay outside that wrapper and are drawn as compact rows.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import type { TrendingItem } from '../data/ranking/trendingList';
import { EventRow } from '../eventkit/EventRow';
import { useTrendingRow } from '../eventkit/useTrendingRow';
import { SlotRows } from '../shell/SlotRows';
import { COLUMN, ROW_GAP, useRoles } from '../theme';
import { ColumnWidth } from '../ui/Column';
import { Icon } from '../ui/Icon';
import { SectionHeader } from '../ui/SectionHeader';
import { Text } from '../ui/Text';
import { BUTTONS_ROOM } from './FeedButtons';
import { FeedContext, useFeedShared, useStrips } from './feedContext';
import type { FeedSpace } from './feedSpace';
import { Strip } from './StripRow';
import { isFor, STRIPS } from './strips';
import { TrendingMissing } from './TrendingMissing';

/** In this column strips end at its edges. */
const SPACE: FeedSpace = { width: COLUMN.side, left: 0, bleed: 0, side: null, first: null };

/** The side column of wide windows: people, and what trends. */
export default function FeedAside({ left }: { left: number }) {
  // Passed on to the strips with only the space replaced, so they keep the feed's handlers and
  // user but fit the side column.
  const shared = useFeedShared();
  const { given, trending, feed } = useStrips();
  const { rows, onPress, onSeeAll } = trending;
  // The trending strip is left out because this column draws it as rows below; keeping it would
  // show the same events twice. isFor then filters by the strip's audience and the current user.
  const people = STRIPS.filter(
    ({ isAside, key, only }) => isAside && key !== 'trending' && isFor(only, shared.userId),
  );
  // The heading needs at least one row, while TrendingMissing is rendered regardless and gets the
  // feed to work with. At most six rows follow, and positions 0 to 2 count as leading: of five
  // rows, three are tinted and two are plain. A row without an event_id uses its position as key.
  return (
    <ScrollView
      role="complementary"
      showsVerticalScrollIndicator={false}
      style={[styles.column, { left }]}
      contentContainerStyle={styles.content}
    >
      <FeedContext value={{ ...shared, space: SPACE }}>
        <ColumnWidth value={COLUMN.side}>
          {people.map((strip) => (
            <Strip key={strip.key} strip={strip} />
          ))}
          <SlotRows host="feedPeople" given={given.section} />
        </ColumnWidth>
      </FeedContext>
      {rows.length > 0 && (
        <SectionHeader title="Trending Now" action={{ label: 'See all', onPress: onSeeAll }} />
      )}
      <TrendingMissing feed={feed} />
      {rows.slice(0, 6).map((row, at) => (
        <TrendingRow key={row.event_id ?? at} row={row} leads={at < 3} onPress={() => onPress(row)} />
      ))}
    </ScrollView>
  );
}

/**
 * A separate component because each row calls hooks of its own, which can't be done inside the map
 * callback.
 */
function TrendingRow({ row, leads, onPress }: { row: TrendingItem; leads: boolean; onPress: () => void }) {
  const roles = useRoles();
  const { name, going } = useTrendingRow(row);
  // Shared by the visible text and the accessibility label, so that both give the same number.
  const count = `${going} Locked In`;
  return (
    <EventRow
      title={name}
      picture={row.image}
      label={`${name}, ${count}`}
      onPress={onPress}
      end={
        <View style={[styles.badge, { backgroundColor: leads ? roles.tint : roles.fill }]}>
          <Icon name="trending-up" size={14} color={leads ? 'primaryInk' : 'muted'} />
        </View>
      }
    >
      <Icon name="check-circle" size={13} color="primaryInk" />
      <Text variant="small" color="muted">
        {count}
      </Text>
    </EventRow>
  );
}

const styles = StyleSheet.create({
  column: { position: 'absolute', top: 0, bottom: 0, width: COLUMN.side },
  content: { gap: ROW_GAP, paddingTop: ROW_GAP, paddingBottom: BUTTONS_ROOM },
  badge: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
});
