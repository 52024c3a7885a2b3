import { ScrollView, StyleSheet, View } from 'react-native';
import type { TrendingItem } from '../data/ranking/trendingManager';
import { EventRow } from '../eventkit/EventRow';
import { SlotRows } from '../shell/SlotRows';
import type { FeedSection } from '../shell/slots';
import { COLUMN, PAGE_END, ROW_GAP, useRoles } from '../theme';
import { Icon } from '../ui/Icon';
import { SectionHeader } from '../ui/SectionHeader';
import { Text } from '../ui/Text';
import { TrendingMissing } from './TrendingMissing';
import type { Feed } from './useFeed';
import { useTrendingRow } from './useTrendingRow';

interface FeedAsideProps {
  left: number;
  section: FeedSection;
  feed: Feed;
  onPress: (row: TrendingItem) => void;
  onSeeAll: () => void;
}

/** The side column of wide windows: people, and what trends. */
export function FeedAside({ left, section, feed, onPress, onSeeAll }: FeedAsideProps) {
  const { rows } = feed.trending;
  return (
    <ScrollView
      role="complementary"
      showsVerticalScrollIndicator={false}
      style={[styles.column, { left }]}
      contentContainerStyle={styles.content}
    >
      <SlotRows host="feedPeople" given={section} />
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

function TrendingRow({ row, leads, onPress }: { row: TrendingItem; leads: boolean; onPress: () => void }) {
  const roles = useRoles();
  const { name, going } = useTrendingRow(row);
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
      <Icon name="zap" size={13} color="primaryInk" />
      <Text variant="small" color="muted">
        {count}
      </Text>
    </EventRow>
  );
}

const styles = StyleSheet.create({
  column: { position: 'absolute', top: 0, bottom: 0, width: COLUMN.side },
  content: { paddingTop: ROW_GAP, paddingBottom: PAGE_END },
  badge: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
});
