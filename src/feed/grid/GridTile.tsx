import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { useDistanceText } from '../../device/place/lastPosition';
import { useCurrency } from '../../device/useCurrency';
import type { CardEvent } from '../../eventkit/card/props';
import { EventTile } from '../../eventkit/EventTile';
import { venueAndCityOf } from '../../eventkit/eventText';
import { eventTimeText } from '../../eventkit/eventTimeText';
import { eventPriceText } from '../../eventkit/tiers';
import { SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Text } from '../../ui/Text';

interface GridTileProps {
  event: CardEvent;
  width: number;
  /** Height of the picture. */
  height: number;
  onSelectEvent: (event: CardEvent) => void;
}

/** Shows an event as a grid tile: the picture, and below it the title, date, price and location. */
export const GridTile = (props: GridTileProps) => (
  <EventTile {...props} renderCaption={(event) => <TileFacts event={event} />} />
);

function TileFacts({ event }: { event: CardEvent }) {
  const colors = useColors();
  const now = useMinute();
  const price = eventPriceText(event, useCurrency().format);
  const location = venueAndCityOf(event);
  const distance = useDistanceText(event);
  return (
    <View style={styles.facts}>
      <Text variant="cardBody" numberOfLines={1} style={styles.title}>
        {event.title || 'Untitled Yolv'}
      </Text>
      <View style={[styles.line, styles.wraps]}>
        <Text variant="caption" numberOfLines={1} style={styles.start}>
          {eventTimeText(event, now)}
        </Text>
        <Text
          variant="caption"
          color={price === 'FREE' ? colors.ink(SIGNAL_COLORS.success) : 'text'}
          style={styles.price}
        >
          {price}
        </Text>
      </View>
      {!!(location || distance) && (
        <View style={styles.line}>
          <Text variant="caption" numberOfLines={1} style={styles.place}>
            {location}
          </Text>
          <Text variant="caption">{distance}</Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  facts: { paddingHorizontal: 2, paddingBottom: SPACING.sm },
  title: { fontWeight: '700' },
  line: { flexDirection: 'row', gap: SPACING.xs },
  // With large text, the price is below the time.
  wraps: { flexWrap: 'wrap' },
  start: { flexGrow: 1 },
  place: { flex: 1, minWidth: 0 },
  price: { fontWeight: '800' },
});
