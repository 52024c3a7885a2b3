import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { shortDate } from '../../core/time/dates';
import { useDistanceText } from '../../device/place/lastPosition';
import { useCurrency } from '../../device/useCurrency';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { showLoadError } from '../../ui/lazyComponent';
import { PressableScale } from '../../ui/PressableScale';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import { getCategoryColor, getEventCategoryLabel } from '../categories';
import { mapSearchTextOf, venueAndCityOf } from '../eventText';
import { useEventMatch } from '../matchCard/useEventMatch';
import { openDirections } from '../openDirections';
import { eventPriceText } from '../tiers';
import { capacityText, cardTitle, crewGoingText, heatText, scheduleText, tourLabel } from './cardText';
import type { EventCardProps } from './props';
import { startOrEndText } from './startOrEndText';

const openSafeLink = (address: string) =>
  void import('../../core/backend/security').then(
    ({ SecurityService }) => SecurityService.safeOpenURL(address),
    showLoadError,
  );

type CardFactsProps = Pick<EventCardProps, 'event' | 'crewCount' | 'onSelectEvent'> & {
  isPast: boolean;
  /** Shown above the title. */
  head?: ReactNode;
};

/** Shows the event's main details. A tap opens the event, a tap on the location opens the map. */
export function CardFacts({ event, crewCount, isPast, head, onSelectEvent }: CardFactsProps) {
  const colors = useColors();
  const money = useCurrency().format;
  const title = cardTitle(event);
  const price = eventPriceText(event, money);
  const color = event.category_color || getCategoryColor(event.category);
  const priceColor = price === 'FREE' ? colors.success : color;
  const capacity = capacityText(event);
  const popularity = isPast ? null : heatText(event);
  const details = event.poster_mode ? '📋 Details on the poster' : event.description;
  const { schedule, ticket_url } = event;

  return (
    <View style={[styles.text, !!head && styles.wide]}>
      {head}
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={title}
        accessibilityHint="Double-tap to open event details"
        onPress={() => onSelectEvent(event)}
        style={({ pressed }) => [styles.target, pressed && { backgroundColor: colors.fill }]}
      />
      <View style={[styles.line, styles.through]}>
        <Text variant="cardTitle" color={isPast ? 'muted' : 'text'} numberOfLines={2} style={styles.grow}>
          {title}
        </Text>
        <View style={[styles.price, { backgroundColor: colors.soft(priceColor) }]}>
          <Text color={colors.softInk(priceColor)} numberOfLines={1} style={styles.amount}>
            {price}
          </Text>
        </View>
      </View>
      <CardDateRow event={event} color={color} />
      <CardLocationRow event={event} onSelectEvent={onSelectEvent} />
      {capacity && (
        <View style={[styles.capacity, styles.through]}>
          <ProgressBar
            value={capacity.percent / 100}
            label={`${capacity.percent}% capacity filled`}
            color={color}
            height={4}
          />
          <View style={[styles.line, styles.counts]}>
            <Text variant="label" style={styles.count}>
              {`${capacity.going} going`}
            </Text>
            {popularity && <HeatLabel text={popularity} />}
            <View style={styles.left}>
              {capacity.isFull && <View style={[styles.dot, { backgroundColor: colors.danger }]} />}
              <Text
                variant="label"
                color={
                  capacity.isFull
                    ? colors.ink(colors.danger)
                    : capacity.isLow
                      ? colors.ink(colors.warning)
                      : 'muted'
                }
                style={styles.count}
              >
                {capacity.left}
              </Text>
            </View>
          </View>
        </View>
      )}
      {(crewCount > 0 || (popularity && !capacity)) && (
        <View style={[styles.counts, styles.line, styles.through]}>
          {crewCount > 0 && (
            <View style={styles.fact}>
              <Icon name="users" size={16} color="primaryInk" />
              <Text variant="label" color="primaryInk" style={styles.count}>
                {crewGoingText(crewCount)}
              </Text>
            </View>
          )}
          {popularity && !capacity && <HeatLabel text={popularity} />}
        </View>
      )}
      {!!details && (
        <Text
          variant="caption"
          numberOfLines={event.poster_mode ? 1 : 2}
          style={[styles.details, styles.through]}
        >
          {details}
        </Text>
      )}
      {!!schedule?.length && (
        <Text variant="caption" numberOfLines={1} style={styles.through}>
          {scheduleText(schedule)}
        </Text>
      )}
      {!!ticket_url && (
        <Button
          wide
          kind="soft"
          icon="tag"
          color={color}
          label="Get Tickets / RSVP"
          onPress={() => openSafeLink(ticket_url)}
          style={styles.tickets}
        />
      )}
    </View>
  );
}

/**
 * Shows a text such as "30 Dec · 18:00 · 3h away". Posters add the category, as their picture has no label.
 */
function CardDateRow({ event, color }: Pick<CardFactsProps, 'event'> & { color: string }) {
  const colors = useColors();
  const countdown = useNow((now) => startOrEndText(event, now));
  const match = useEventMatch(event);
  const isPoster = !!event.poster_mode && !match;
  const tour = isPoster && tourLabel(event);
  const dateText = [shortDate(event.event_date), event.event_time].filter(Boolean).join(' · ');
  if (!dateText && !isPoster) return null;
  return (
    <View style={[styles.line, styles.through]}>
      <Text variant="cardBody" style={styles.when}>
        {dateText}
        {!!countdown && (
          <Text variant="cardBody" color="primaryInk" style={styles.heavy}>{` · ${countdown}`}</Text>
        )}
      </Text>
      {isPoster && (
        <View style={styles.labels}>
          {!!event.category && (
            <Text variant="over" color={colors.ink(color)} numberOfLines={1}>
              {getEventCategoryLabel(event).toUpperCase()}
            </Text>
          )}
          {!!tour && (
            <Text variant="over" numberOfLines={1}>
              {tour}
            </Text>
          )}
        </View>
      )}
    </View>
  );
}

function CardLocationRow({ event, onSelectEvent }: Pick<CardFactsProps, 'event' | 'onSelectEvent'>) {
  const location = venueAndCityOf(event);
  const distance = useDistanceText(event);
  if (!location) return null;
  const isOnMap = !!mapSearchTextOf(event);
  return (
    <PressableScale
      accessibilityLabel={isOnMap ? `Open ${location} in Maps` : location}
      scaleTo={0.98}
      // Without an address, open the event: its poster names the location.
      onPress={() => (isOnMap ? void openDirections(event) : onSelectEvent(event))}
      style={styles.place}
    >
      <Text variant="cardBody" numberOfLines={2} style={styles.where}>
        {[location, distance].filter(Boolean).join(' · ')}
      </Text>
    </PressableScale>
  );
}

function HeatLabel({ text }: { text: string }) {
  const colors = useColors();
  const ink = colors.ink(colors.warning);
  return (
    <View style={styles.fact}>
      <Icon name="trending-up" size={16} color={ink} />
      <Text variant="label" color={ink} style={styles.count}>
        {text}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  text: { paddingTop: 12, paddingHorizontal: 15, paddingBottom: 12 },
  wide: { gap: SPACING.xs },
  // Placed below the texts, which ignore touches, because buttons can't be nested in browsers.
  target: { position: 'absolute', top: 4, right: 7, bottom: 4, left: 7, borderRadius: 14 },
  through: { pointerEvents: 'none' },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', columnGap: SPACING.sm },
  grow: { flex: 1, minWidth: 136 },
  price: {
    minHeight: 28,
    marginLeft: 'auto',
    justifyContent: 'center',
    borderRadius: RADIUS.badge,
    paddingHorizontal: SPACING.sm,
  },
  amount: { fontSize: 14, lineHeight: 18, fontWeight: '900' },
  when: { marginTop: 2, flexGrow: 1, flexShrink: 1, fontWeight: '700' },
  heavy: { fontWeight: '700' },
  labels: { alignItems: 'flex-end', marginLeft: 'auto', paddingTop: 3 },
  // Extends the touch target by 12 pt above and below the text.
  place: { alignSelf: 'flex-start', paddingVertical: 12, marginVertical: -12 },
  where: { fontWeight: '500' },
  capacity: { marginTop: 8, gap: 6 },
  counts: { alignItems: 'center', minHeight: 20, columnGap: 12 },
  count: { letterSpacing: 0 },
  left: { flexDirection: 'row', alignItems: 'center', gap: 6, marginLeft: 'auto' },
  fact: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 20, flexShrink: 1 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  details: { marginTop: 4 },
  tickets: { marginTop: SPACING.sm },
});
