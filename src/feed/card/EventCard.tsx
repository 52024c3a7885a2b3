/*
 * Draws one feed card: a picture, a title, a line of details and two buttons. The card holds no
 * state of its own. Counts and the vibe flag come in as props, and each gesture goes out through a
 * handler, most with the whole event, while `onVibe` gets just the id.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { priceLabel } from '../../core/currency';
import { thumb } from '../../core/thumb';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { SmartImage } from '../../ui/media/SmartImage';
import { Text } from '../../ui/Text';
import type { EventCardProps } from './props';

/** One event of the feed. */
export function EventCard({ event, vibeCount, isVibed, ...card }: EventCardProps) {
  const roles = useRoles();
  // The cover is used when the media list is missing or empty, or its first item has no url.
  const picture = event.media?.[0]?.url ?? event.cover_url;
  // Empty details are dropped before joining, so an event without a time reads "date · venue" with
  // no doubled separator. RSVP without a `userId` leads to `onAuthRequired` instead of
  // `onRsvpEvent`.
  return (
    <View style={[styles.card, { backgroundColor: roles.surface, borderColor: roles.edge }]}>
      <Pressable
        accessibilityRole="imagebutton"
        accessibilityLabel={event.title}
        onPress={() => card.onImageTap(event)}
        onPressIn={card.onCardPressIn}
        onPressOut={card.onCardPressOut}
        onLongPress={(touch) => card.onImageLongPress(event, touch)}
      >
        <SmartImage source={thumb.feed(picture)} style={styles.picture} />
      </Pressable>
      <View style={styles.body}>
        <Text variant="cardTitle" numberOfLines={2} onPress={() => card.onSelectEvent(event)}>
          {event.title}
        </Text>
        <Text variant="caption">
          {[event.event_date, event.event_time, event.venue_name, priceLabel(event.price)]
            .filter(Boolean)
            .join(' · ')}
        </Text>
        <View style={styles.actions}>
          <Button
            kind="smallOutline"
            icon="zap"
            label={String(vibeCount)}
            accessibilityLabel={`${isVibed ? 'Remove vibe' : 'Voru this event'}. ${vibeCount} vibes`}
            onPress={() => card.onVibe(event.id)}
          />
          <Button
            kind="small"
            icon="check-circle"
            label="RSVP"
            onPress={() => (card.userId ? card.onRsvpEvent(event) : card.onAuthRequired())}
          />
        </View>
      </View>
    </View>
  );
}

/**
 * The picture's height follows from its width, 300 wide giving 225 high, so it doesn't depend on
 * the image's own size.
 */
const styles = StyleSheet.create({
  card: { borderRadius: RADIUS.card, borderWidth: 1, padding: SPACING.sm },
  picture: { width: '100%', aspectRatio: 4 / 3, borderRadius: 14 },
  body: { padding: SPACING.sm, paddingTop: SPACING.md, gap: ROW_GAP },
  actions: { flexDirection: 'row', justifyContent: 'space-between', gap: GUTTER },
});
