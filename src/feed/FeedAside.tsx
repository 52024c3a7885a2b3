import { ScrollView, StyleSheet, View } from 'react-native';
import { thumb } from '../core/text/thumb';
import type { TrendingItem } from '../data/ranking/trendingManager';
import { SlotRows } from '../shell/SlotRows';
import type { FeedSection } from '../shell/slots';
import { COLUMN, PAGE_END, ROW_GAP, useRoles } from '../theme';
import { Icon } from '../ui/Icon';
import { SmartImage } from '../ui/media/SmartImage';
import { PressableScale } from '../ui/PressableScale';
import { SectionHeader } from '../ui/SectionHeader';
import { Text } from '../ui/Text';
import { lockedIn, trendingName } from './TrendingStrip';

interface FeedAsideProps {
  left: number;
  section: FeedSection;
  rows: TrendingItem[];
  onPress: (row: TrendingItem) => void;
  onSeeAll: () => void;
}

/** The side column of wide windows: people, and what trends. */
export function FeedAside({ left, section, rows, onPress, onSeeAll }: FeedAsideProps) {
  const roles = useRoles();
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
      {rows.slice(0, 6).map((row, at) => (
        <PressableScale
          key={row.event_id ?? at}
          accessibilityLabel={`${trendingName(row)}, ${lockedIn(row)}`}
          scaleTo={0.98}
          onPress={() => onPress(row)}
          style={styles.row}
        >
          <SmartImage source={thumb.thumbnail(row.image)} style={styles.picture} />
          <View style={styles.text}>
            <Text variant="row" numberOfLines={1}>
              {trendingName(row)}
            </Text>
            <View style={styles.count}>
              <Icon name="zap" size={13} color="primaryInk" />
              <Text variant="small" color="muted">
                {lockedIn(row)}
              </Text>
            </View>
          </View>
          <View style={[styles.badge, { backgroundColor: at < 3 ? roles.tint : roles.fill }]}>
            <Icon name="trending-up" size={14} color={at < 3 ? 'primaryInk' : 'muted'} />
          </View>
        </PressableScale>
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  column: { position: 'absolute', top: 0, bottom: 0, width: COLUMN.side },
  content: { paddingTop: ROW_GAP, paddingBottom: PAGE_END },
  row: {
    minHeight: 74,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    borderRadius: ROW_GAP,
  },
  picture: { width: 60, height: 60, borderRadius: 12 },
  text: { flex: 1, minWidth: 0, gap: 2 },
  count: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  badge: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
});
