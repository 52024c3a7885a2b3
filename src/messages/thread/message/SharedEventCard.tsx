/*
 * Shows an event shared in a conversation as a card with picture, category, title, time, place and
 * price. The event is looked up by id through useSharedEvent, and the texts are derived from it on
 * each render, with fallbacks while it is loading or can't be found. Small helpers build the time
 * line and the icon rows. A tap hands the event to the caller, which decides what to open.
 */
import { use } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../../core/hooks/useMinute';
import { storageThumb } from '../../../core/text/thumb';
import { shortDate } from '../../../core/time/dates';
import { isOver } from '../../../data/events/eventHours';
import type { Event } from '../../../data/records';
import { useCurrency } from '../../../device/useCurrency';
import { getEventCategoryLabel } from '../../../eventkit/categories';
import { isCalledOff } from '../../../eventkit/eventAvailability';
import { eventImageUrl } from '../../../eventkit/eventMedia';
import { eventPriceText } from '../../../eventkit/tiers';
import { SPACING, useColors } from '../../../theme';
import { Icon } from '../../../ui/Icon';
import { SmartImage } from '../../../ui/media/SmartImage';
import { PictureLabel } from '../../../ui/PictureLabel';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { BUBBLE_INNER_RADIUS, BUBBLE_INSET } from './bubbleStyles';
import { useSharedEvent } from './sharedEvents';
import { LongPressContext } from './ThreadContext';

/**
 * The thumbnail is requested at twice the layout size, 472 by 192, to stay sharp on dense screens.
 */
const CARD_WIDTH = 236;
const PICTURE_HEIGHT = 96;

/**
 * Returns the label of an event that was called off. An unreadable event may only be suspended by moderators,
 * so it isn't labelled as cancelled.
 */
const unavailableLabel = ({ status }: Event) => (status === 'cancelled' ? 'CANCELLED' : 'REMOVED');

/**
 * Returns "Sat, 14 Mar · 20:00". Events that are past or called off show their status instead of the time.
 */
function eventTimeText(event: Event, isPast: boolean) {
  const day = shortDate(event.event_date, { weekday: true });
  // Being called off is checked first, so a cancelled event whose date has passed reads
  // "CANCELLED" and not "PASSED". Otherwise the time is cut to its first five characters:
  // "20:00:00" becomes "20:00".
  const rest = isCalledOff(event)
    ? unavailableLabel(event)
    : isPast
      ? 'PASSED'
      : event.event_time?.slice(0, 5);
  // Dropping empty parts avoids a dangling separator: an event without a time gives just "Sat, 14
  // Mar".
  return [day, rest].filter(Boolean).join(' · ');
}

/**
 * The caller's onPress must accept null, because the card can be tapped before the event has
 * loaded or when there is none.
 */
export function SharedEventCard({ evId, onPress }: { evId: string; onPress: (event: Event | null) => void }) {
  const colors = useColors();
  const money = useCurrency().format;
  const longPressProps = use(LongPressContext);
  const { event, isLoading } = useSharedEvent(evId);
  // Two different fallbacks: one while the lookup runs, the other once it has ended without an
  // event.
  const title = event?.title ?? (isLoading ? 'Loading Yolv…' : 'Shared Yolv');
  const picture = event && eventImageUrl(event);
  // Also true for events that are called off, even if their date is still ahead, so both kinds are
  // dimmed and get a muted title. It stays false without an event, which keeps a loading card at
  // full strength.
  const isPast = useNow((now) => !!event && (isCalledOff(event) || isOver(event, now)));
  const when = event ? eventTimeText(event, isPast) : '';
  const location = event?.venue_name || event?.city || '';
  // The card compares this text with "FREE" to choose the green ink, so a change of that wording
  // in eventPriceText has to be made here as well.
  const price = event ? eventPriceText(event, money) : '';
  // The spoken label joins whatever is known. While loading, the empty time, place and price are
  // filtered out, leaving the action and the title.
  return (
    <PressableScale
      {...longPressProps}
      accessibilityLabel={['View Yolv', title, when, location, price].filter(Boolean).join(', ')}
      accessibilityState={{ busy: isLoading }}
      scaleTo={0.98}
      onPress={() => onPress(event)}
      style={[styles.card, { backgroundColor: colors.surface }]}
    >
      <View style={isPast && styles.past}>
        {picture ? (
          <SmartImage
            source={storageThumb(picture, CARD_WIDTH * 2, PICTURE_HEIGHT * 2)}
            style={styles.picture}
          />
        ) : (
          <View style={[styles.picture, styles.none, { backgroundColor: colors.tint }]}>
            <Icon name="calendar" size={24} color="primaryInk" />
          </View>
        )}
      </View>
      {!!event?.category && <PictureLabel label={getEventCategoryLabel(event)} style={styles.category} />}
      <View style={styles.text}>
        <Text variant="row" color={isPast ? 'muted' : 'text'} numberOfLines={2} style={styles.title}>
          {title}
        </Text>
        {/* Reserves the height while loading: a growing card would push the newest message out of view. */}
        {(isLoading || !!when) && <IconText icon="calendar" text={when} />}
        {(isLoading || !!location) && <IconText icon="map-pin" text={location} />}
        <View style={styles.foot}>
          <Text variant="label" color="primaryInk">
            View Yolv
          </Text>
          <Icon name="arrow-right" size={14} color="primaryInk" />
          <Text
            variant="label"
            color={price === 'FREE' ? colors.ink(colors.success) : 'primaryInk'}
            numberOfLines={1}
            style={styles.price}
          >
            {price}
          </Text>
        </View>
      </View>
    </PressableScale>
  );
}

function IconText({ icon, text }: { icon: string; text: string }) {
  // The non-breaking space gives an empty row the height of a line of text. This is what keeps the
  // place of the time and location rows during loading; afterwards a row without text is not
  // rendered at all.
  return (
    <View style={styles.fact}>
      <Icon name={icon} size={13} color="muted" />
      <Text variant="small" numberOfLines={1} style={styles.shrink}>
        {text || '\u00a0'}
      </Text>
    </View>
  );
}

/**
 * The category label is positioned against the card, not the picture's wrapper, so it isn't faded
 * with a past event's picture. The price takes the rest of the foot row and aligns right.
 */
const styles = StyleSheet.create({
  card: {
    width: CARD_WIDTH,
    maxWidth: '100%',
    margin: BUBBLE_INSET,
    marginBottom: 0,
    borderRadius: BUBBLE_INNER_RADIUS,
    overflow: 'hidden',
  },
  past: { opacity: 0.55 },
  picture: { width: '100%', height: PICTURE_HEIGHT },
  none: { alignItems: 'center', justifyContent: 'center' },
  category: { position: 'absolute', top: 8, left: 8 },
  text: { padding: 12, gap: SPACING.xs },
  title: { fontWeight: '800' },
  fact: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  shrink: { flexShrink: 1 },
  foot: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs, marginTop: SPACING.xs },
  price: { flex: 1, textAlign: 'right' },
});
