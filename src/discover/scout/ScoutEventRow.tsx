import { StyleSheet, View } from 'react-native';
import type { LatLon } from '../../core/geo';
import { shortDate } from '../../core/time/dates';
import type { Event } from '../../data/records';
import { distanceText } from '../../device/place/lastPosition';
import { CATEGORY_CONFIG, getEventCategoryLabel } from '../../eventkit/categories';
import { EventLocationText } from '../../eventkit/EventLocationText';
import { EventRow } from '../../eventkit/EventRow';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { useEvent } from '../../eventkit/eventStore';
import { useLocationText } from '../../eventkit/locationText';
import { GUTTER, useColors } from '../../theme';
import { Text } from '../../ui/Text';

/** Returns e.g. "Sat, 13 Mar, 20:00". */
export const shortDateAndTime = ({ event_date, event_time }: Event) =>
  [shortDate(event_date, { weekday: true }) || 'TBD', event_time].filter(Boolean).join(', ');

/** Returns e.g. "1.8 km away". */
function away(from: LatLon | null, event: Event) {
  const distance = distanceText(from, event);
  return distance && `${distance} away`;
}

/** Category name in its colour. */
export function CategoryLabel({ event }: { event: Event }) {
  const { category } = event;
  const colors = useColors();
  if (!category) return null;
  return (
    <Text
      variant="over"
      numberOfLines={1}
      color={colors.ink(CATEGORY_CONFIG[category]?.color ?? colors.primary)}
    >
      {getEventCategoryLabel(event)}
    </Text>
  );
}

interface Props {
  event: Event;
  from: LatLon | null;
  isChosen?: boolean;
  /** Called with the event when the pointer enters its row, and with null when it leaves. */
  onHover?: (event: Event | null) => void;
  onPress: (event: Event) => void;
}

export function ScoutEventRow({ event: initialEvent, from, isChosen, onHover, onPress }: Props) {
  const event = useEvent(initialEvent);
  const colors = useColors();
  const locationText = useLocationText(event);
  const [time, distance] = [shortDateAndTime(event), away(from, event)];
  const title = event.title || 'Untitled Yolv';
  return (
    <View
      onPointerEnter={() => onHover?.(event)}
      onPointerLeave={() => onHover?.(null)}
      style={[styles.row, isChosen && { backgroundColor: colors.fill }]}
    >
      <EventRow
        title={title}
        picture={eventImageUrl(event)}
        size={64}
        label={[title, time, locationText, distance].filter(Boolean).join(', ')}
        aboveTitle={<CategoryLabel event={event} />}
        onPress={() => onPress(event)}
      >
        <View style={styles.facts}>
          <Text variant="caption" numberOfLines={1}>
            {[time, distance].filter(Boolean).join(' · ')}
          </Text>
          {locationText ? (
            <EventLocationText event={event} variant="caption" />
          ) : (
            <Text variant="caption">Location TBD</Text>
          )}
        </View>
      </EventRow>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { marginHorizontal: GUTTER - 12, paddingHorizontal: 12, paddingVertical: 4, borderRadius: 14 },
  facts: { width: '100%' },
});
