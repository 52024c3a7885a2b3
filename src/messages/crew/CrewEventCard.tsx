import { StyleSheet } from 'react-native';
import { shortDate } from '../../core/time/dates';
import { isOver } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { EventRow } from '../../eventkit/EventRow';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { useKnownEvent } from '../../eventkit/eventStore';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

interface Props {
  event: Pick<Event, 'id' | 'title'> & Partial<Event>;
  now: Date;
  onPress: () => void;
}

/** An event that somebody of the crew posted, or that trends. */
export function CrewEventCard({ event: listed, now, onPress }: Props) {
  const roles = useRoles();
  const event = { ...listed, ...useKnownEvent(listed.id) };
  const { event_date, end_date, venue_name, going } = event;
  // Where the end isn't known, nothing is said of it.
  const isPassed = !!event_date && end_date !== undefined && isOver(event as Event, now);
  const date = shortDate(event_date, { weekday: true });
  const facts = [date, venue_name, isPassed && 'PASSED'].filter(Boolean).join(' · ');
  const title = event.title || 'Untitled Yolv';
  return (
    <EventRow
      title={title}
      titleLines={2}
      picture={eventImageUrl(event)}
      size={76}
      isFaded={isPassed}
      label={[title, date, venue_name && `at ${venue_name}`, isPassed && 'passed'].filter(Boolean).join(', ')}
      onPress={onPress}
      style={[
        styles.card,
        { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
      ]}
    >
      {!!facts && (
        <Text variant="caption" numberOfLines={1} style={styles.line}>
          {facts}
        </Text>
      )}
      {!!going && (
        <>
          <Icon name="zap" size={14} color="primaryInk" />
          <Text variant="label" color="primaryInk">
            {going} going
          </Text>
        </>
      )}
    </EventRow>
  );
}

const styles = StyleSheet.create({
  card: { padding: SPACING.sm, paddingVertical: SPACING.sm, borderRadius: RADIUS.card, borderWidth: 1 },
  line: { width: '100%' },
});
