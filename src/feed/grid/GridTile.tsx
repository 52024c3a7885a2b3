import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { useDistance } from '../../device/place/here';
import { useCurrency } from '../../device/useCurrency';
import type { CardEvent } from '../../eventkit/card/props';
import { EventTile } from '../../eventkit/EventTile';
import { placeAndCity } from '../../eventkit/eventText';
import { eventPrice } from '../../eventkit/tiers';
import { whenText } from '../../eventkit/whenText';
import { SIGNAL, SPACING, useRoles } from '../../theme';
import { Text } from '../../ui/Text';

interface Props {
  event: CardEvent;
  width: number;
  /** Of the picture. */
  height: number;
  onSelectEvent: (event: CardEvent) => void;
}

/** An event in the feed's grid: its picture, and below it title, day, price, place and distance. */
export const GridTile = (props: Props) => <EventTile {...props} below={(event) => <Facts event={event} />} />;

function Facts({ event }: { event: CardEvent }) {
  const roles = useRoles();
  const now = useMinute();
  const price = eventPrice(event, useCurrency().format);
  const place = placeAndCity(event);
  const distance = useDistance(event);
  return (
    <View style={styles.facts}>
      <Text variant="cardBody" numberOfLines={1} style={styles.title}>
        {event.title || 'Untitled Yolv'}
      </Text>
      <View style={[styles.line, styles.wraps]}>
        <Text variant="caption" numberOfLines={1} style={styles.start}>
          {whenText(event, now)}
        </Text>
        <Text
          variant="caption"
          color={price === 'FREE' ? roles.ink(SIGNAL.success) : 'text'}
          style={styles.price}
        >
          {price}
        </Text>
      </View>
      {!!(place || distance) && (
        <View style={styles.line}>
          <Text variant="caption" numberOfLines={1} style={styles.place}>
            {place}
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
  // With large text, the price goes below the time.
  wraps: { flexWrap: 'wrap' },
  start: { flexGrow: 1 },
  place: { flex: 1, minWidth: 0 },
  price: { fontWeight: '800' },
});
