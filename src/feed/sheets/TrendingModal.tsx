import { StyleSheet, View } from 'react-native';
import type { TrendingItem } from '../../data/ranking/trendingList';
import { EventRow } from '../../eventkit/EventRow';
import { venueAndCityOf } from '../../eventkit/eventText';
import { useTrendingItemText } from '../../eventkit/useTrendingItemText';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';

interface TrendingModalProps {
  trending: TrendingItem[];
  onSelectEvent: (row: TrendingItem) => void;
  onClose: () => void;
}

/** Lists all trending events in order. */
export default function TrendingModal({ trending, onSelectEvent, onClose }: TrendingModalProps) {
  return (
    <Sheet title="Trending Zuzez" maxHeight={0.9} onClose={onClose}>
      {trending.map((row, index) => (
        <TrendingModalRow
          key={row.event_id ?? index}
          row={row}
          isTopThree={index < 3}
          onPress={() => {
            onClose();
            onSelectEvent(row);
          }}
        />
      ))}
    </Sheet>
  );
}

function TrendingModalRow({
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
  const count = `${going} Locked In`;
  const location = venueAndCityOf(row);
  return (
    <EventRow
      title={name}
      picture={row.image}
      size={70}
      label={`Trending: ${name}, ${count}`}
      onPress={onPress}
      badge={
        <View style={[styles.badge, { backgroundColor: isTopThree ? colors.primary : colors.scrim }]}>
          <Icon name="trending-up" size={13} color={isTopThree ? colors.onPrimary : '#ffffff'} />
        </View>
      }
      end={<Icon name="chevron-right" size={17} color="muted" />}
    >
      <Icon name="check-circle" size={13} color="primaryInk" />
      <Text variant="small" numberOfLines={1} style={styles.count}>
        {count}
      </Text>
      {!!location && (
        <View style={styles.place}>
          <Icon name="map-pin" size={13} color="muted" />
          <Text variant="small" numberOfLines={1} style={styles.shrink}>
            {location}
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
