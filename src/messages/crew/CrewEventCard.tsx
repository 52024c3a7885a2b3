import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { shortDate } from '../../core/time/dates';
import { isOver } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { EventRow } from '../../eventkit/EventRow';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { useStoredEvent } from '../../eventkit/eventStore';
import { eventDayText } from '../../eventkit/eventTimeText';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

interface Props {
  event: Pick<Event, 'id' | 'title'> & Partial<Event>;
  now: Date;
  onPress: () => void;
}

/** An event posted by a followed user, or a trending one. */
export function CrewEventCard({ event: listed, now, onPress }: Props) {
  const colors = useColors();
  const event = { ...listed, ...useStoredEvent(listed.id) };
  const { event_date, end_date, venue_name, going } = event;
  // Events without a known end aren't marked as past.
  const isPast = !!event_date && end_date !== undefined && isOver(event as Event, now);
  const facts = [eventDayText(event as Event, now), venue_name, isPast && 'PASSED']
    .filter(Boolean)
    .join(' · ');
  const title = event.title || 'Untitled Yolv';
  return (
    <EventRow
      title={title}
      titleLines={2}
      picture={eventImageUrl(event)}
      size={68}
      isFaded={isPast}
      label={[
        title,
        shortDate(event_date, { weekday: true }),
        venue_name && `at ${venue_name}`,
        isPast && 'passed',
        !!going && `${going} going`,
      ]
        .filter(Boolean)
        .join(', ')}
      onPress={onPress}
      style={[styles.row, { borderBottomColor: colors.line }]}
    >
      {!!facts && (
        <Text variant="caption" numberOfLines={1} style={styles.line}>
          {facts}
        </Text>
      )}
      {!!going && (
        <View style={[styles.line, styles.going]}>
          <Icon name="zap" size={14} color="muted" />
          <Text variant="label" color="muted">
            {groupThousands(going)} going
          </Text>
        </View>
      )}
    </EventRow>
  );
}

const styles = StyleSheet.create({
  row: { paddingVertical: 12, borderBottomWidth: 1, borderRadius: 0 },
  line: { width: '100%' },
  going: { flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: SPACING.xs },
});
