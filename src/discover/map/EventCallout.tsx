import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { formatKm, GeoUtils, type LatLon, latLonOf } from '../../core/geo';
import { thumb } from '../../core/text/thumb';
import type { Event } from '../../data/records';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { openDirections } from '../../eventkit/openDirections';
import { SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { Text } from '../../ui/Text';

interface Props {
  event: Event;
  from: LatLon | null;
  onView: () => void;
  onHeight?: (height: number) => void;
  style?: StyleProp<ViewStyle>;
}

/** Card of the selected event next to its pin, with a link to directions. */
export function EventCallout({ event, from, onView, onHeight, style }: Props) {
  const colors = useColors();
  const color = event.category_color || colors.primary;
  const picture = eventImageUrl(event);
  const to = latLonOf(event);
  const km = from && to && GeoUtils.getDistance(from.lat, from.lon, to.lat, to.lon);
  return (
    <View
      role="group"
      aria-label={event.title ?? undefined}
      onLayout={({ nativeEvent }) => onHeight?.(nativeEvent.layout.height)}
      style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edgeTop }, style]}
    >
      {!!picture && <SmartImage source={thumb.thumbnail(picture)} style={styles.picture} />}
      <Text variant="row" numberOfLines={2}>
        {event.title || 'Untitled Yolv'}
      </Text>
      {!!event.venue_name && (
        <View style={styles.line}>
          <Icon name="map-pin" size={13} color="muted" />
          <Text variant="small" numberOfLines={1} style={styles.shrink}>
            {event.venue_name}
          </Text>
        </View>
      )}
      {typeof km === 'number' && (
        <Text variant="small" color={colors.ink(color)}>{`📍 ${formatKm(km)} away`}</Text>
      )}
      <View style={styles.buttons}>
        <Button label="View" kind="soft" color={color} onPress={onView} style={styles.button} />
        <Button
          label="Directions"
          icon="navigation"
          kind="soft"
          onPress={() => void openDirections(event)}
          style={styles.button}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: 18, borderWidth: 1, padding: 10, gap: 6 },
  picture: { height: 80, borderRadius: 10 },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  shrink: { flexShrink: 1 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  button: { flexGrow: 1 },
});
