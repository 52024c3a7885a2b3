import { StyleSheet } from 'react-native';
import { useDistance } from '../../device/place/here';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { couldNotOpen } from '../../ui/lateCode';
import { Text } from '../../ui/Text';
import { getCategoryColor } from '../categories';
import { placeAndCity, placeToFind } from '../eventText';
import { openDirections } from '../openDirections';
import { CapacityRow } from './CapacityRow';
import { capacityLine, reactionEmojis, scheduleLine } from './cardText';
import { FactRow } from './FactRow';
import type { EventCardProps } from './props';

const openLink = (address: string) =>
  void import('../../core/backend/security').then(
    ({ SecurityService }) => SecurityService.safeOpenURL(address),
    couldNotOpen,
  );

type FactsProps = Pick<EventCardProps, 'event' | 'userReaction' | 'onSelectEvent' | 'onSetReactorsEvent'>;

/** Where it is, how full, how to get in, what happens when, and what people say. */
export function Facts({ event, userReaction, onSelectEvent, onSetReactorsEvent }: FactsProps) {
  const { schedule, reaction_count, ticket_url } = event;
  const place = placeAndCity(event);
  const where = placeToFind(event);
  const distance = useDistance(event);
  const color = event.category_color || getCategoryColor(event.category);
  const isPlaceLast = !!place && !capacityLine(event) && !ticket_url;
  const reactions = `${reaction_count} reaction${reaction_count === 1 ? '' : 's'}`;

  return (
    <>
      {!!place && (
        <FactRow
          icon="map-pin"
          label={where ? `Open ${place} in Maps` : place}
          // Where only the poster tells it, the page shows that whole.
          onPress={() => (where ? void openDirections(event) : onSelectEvent(event))}
        >
          <Text variant="cardBody" numberOfLines={1} style={styles.place}>
            {place}
          </Text>
          {!!distance && <Text variant="cardBody" style={styles.distance}>{`· ${distance}`}</Text>}
        </FactRow>
      )}
      <CapacityRow event={event} color={color} />
      {!!ticket_url && (
        <Button
          wide
          kind="soft"
          icon="tag"
          color={color}
          label="Get Tickets / RSVP"
          onPress={() => openLink(ticket_url)}
        />
      )}
      {!!schedule?.length && (
        <FactRow
          icon="list"
          label={scheduleLine(schedule)}
          follows={isPlaceLast}
          onPress={() => onSelectEvent(event)}
        >
          <Text variant="cardBody" color="muted" numberOfLines={1} style={styles.grow}>
            {scheduleLine(schedule)}
          </Text>
          <Icon name="chevron-right" size={17} color="muted" />
        </FactRow>
      )}
      {reaction_count > 0 && (
        <FactRow
          label={`See who reacted. ${reactions}`}
          follows={isPlaceLast || !!schedule?.length}
          onPress={() => onSetReactorsEvent(event.id)}
        >
          <Text style={styles.emoji}>{reactionEmojis(event.reactions_summary, userReaction)}</Text>
          <Text variant="label" color="muted" style={styles.count}>
            {reactions}
          </Text>
        </FactRow>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  place: { flexShrink: 1, fontWeight: '500' },
  distance: { flexShrink: 0, marginLeft: -SPACING.xs, fontWeight: '500' },
  grow: { flex: 1, minWidth: 0 },
  emoji: { fontSize: 16, lineHeight: 20 },
  count: { fontWeight: '600', letterSpacing: 0 },
});
