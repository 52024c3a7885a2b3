import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import type { Event } from '../../data/records';
import { eventPictureUrl } from '../../eventkit/eventMedia';
import { useEvent } from '../../eventkit/eventStore';
import { useLocationText } from '../../eventkit/locationText';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { FadeInView } from '../../ui/motion/FadeInView';
import { Text } from '../../ui/Text';

/** Card over the wheel's centre with the selected event. */
export function WinningEvent({ event: initialEvent, size }: { event: Event; size: number }) {
  const colors = useColors();
  const event = useEvent(initialEvent);
  const locationText = useLocationText(event);
  return (
    <View style={styles.over}>
      <FadeInView duration={400}>
        <View
          role="status"
          style={[
            styles.card,
            { width: size * 0.78, backgroundColor: colors.surface, borderColor: colors.edgeTop },
          ]}
        >
          <SmartImage source={eventPictureUrl(event)} style={[styles.picture, { height: size * 0.4 }]} />
          <Text variant="cardTitle" center numberOfLines={2}>
            {event.title || 'Untitled Yolv'}
          </Text>
          <Text variant="caption">{shortDate(event.event_date, { weekday: true })}</Text>
          <View style={styles.place}>
            <Icon name="map-pin" size={14} color="muted" />
            <Text variant="caption" numberOfLines={1} style={styles.words}>
              {locationText || 'Nearby'}
            </Text>
          </View>
        </View>
      </FadeInView>
    </View>
  );
}

const styles = StyleSheet.create({
  over: { position: 'absolute', inset: 0, paddingTop: 12, alignItems: 'center', justifyContent: 'center' },
  card: {
    alignItems: 'center',
    gap: SPACING.xs,
    padding: SPACING.sm,
    paddingBottom: SPACING.md,
    borderRadius: RADIUS.card,
    borderWidth: 1,
  },
  picture: { alignSelf: 'stretch', borderRadius: RADIUS.input, marginBottom: SPACING.xs },
  place: { flexDirection: 'row', alignItems: 'center', gap: 6, maxWidth: '100%' },
  words: { flexShrink: 1 },
});
