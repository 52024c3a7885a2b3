import { StyleSheet, View } from 'react-native';
import type { TrendingItem } from '../../data/ranking/trendingList';
import { EventRow } from '../../eventkit/EventRow';
import { placeAndCity } from '../../eventkit/eventText';
import { useTrendingRow } from '../../eventkit/useTrendingRow';
import { SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';

interface TrendingModalProps {
  trending: TrendingItem[];
  onSelectEvent: (row: TrendingItem) => void;
  onClose: () => void;
}

/** Everything that trends, in its order. */
export default function TrendingModal({ trending, onSelectEvent, onClose }: TrendingModalProps) {
  return (
    <Sheet title="Trending Zuzez" maxHeight={0.9} onClose={onClose}>
      {trending.map((row, at) => (
        <TrendingRow
          key={row.event_id ?? at}
          row={row}
          leads={at < 3}
          onPress={() => {
            onClose();
            onSelectEvent(row);
          }}
        />
      ))}
    </Sheet>
  );
}

function TrendingRow({ row, leads, onPress }: { row: TrendingItem; leads: boolean; onPress: () => void }) {
  const roles = useRoles();
  const { name, going } = useTrendingRow(row);
  const count = `${going} Locked In`;
  const place = placeAndCity(row);
  return (
    <EventRow
      title={name}
      picture={row.image}
      size={70}
      label={`Trending: ${name}, ${count}`}
      onPress={onPress}
      badge={
        <View style={[styles.badge, { backgroundColor: leads ? roles.primary : roles.scrim }]}>
          <Icon name="trending-up" size={13} color={leads ? roles.onPrimary : '#ffffff'} />
        </View>
      }
      end={<Icon name="chevron-right" size={17} color="muted" />}
    >
      <Icon name="check-circle" size={13} color="primaryInk" />
      <Text variant="small" numberOfLines={1} style={styles.count}>
        {count}
      </Text>
      {!!place && (
        <View style={styles.place}>
          <Icon name="map-pin" size={13} color="muted" />
          <Text variant="small" numberOfLines={1} style={styles.shrink}>
            {place}
          </Text>
        </View>
      )}
    </EventRow>
  );
}

const styles = StyleSheet.create({
  badge: { width: 24, height: 24, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  count: { flexShrink: 0, marginRight: 6 },
  place: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs, maxWidth: '100%' },
  shrink: { flexShrink: 1 },
});
