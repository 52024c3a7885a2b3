import { StyleSheet, View } from 'react-native';
import { useMinute } from '../core/hooks/useMinute';
import { shortDate } from '../core/time/dates';
import { isOver } from '../data/events/eventHours';
import type { Event } from '../data/records';
import { ANSWERS } from '../eventkit/answer/answers';
import { getCategoryColor, getEventCategoryLabel } from '../eventkit/categories';
import { EventRow } from '../eventkit/EventRow';
import { eventImageUrl } from '../eventkit/eventMedia';
import { useEvent, useMarks } from '../eventkit/eventStore';
import { vibing } from '../eventkit/eventText';
import { isCalledOff } from '../eventkit/isOff';
import { usePlaceText } from '../eventkit/otherCity';
import { PlaceText } from '../eventkit/PlaceText';
import { RADIUS, SIGNAL, SPACING, useRoles } from '../theme';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';

const PICTURE = 76;
const MOST_LABELS = 2;

export interface CalEventCardProps {
  event: Event;
  /** Among events of several days. */
  showDate?: boolean;
  onPress: (event: Event) => void;
}

/** An event in a list by day, and among what a search found. */
export function CalEventCard({ event: listed, showDate = false, onPress }: CalEventCardProps) {
  const event = useEvent(listed);
  const { answer } = useMarks(event.id);
  const roles = useRoles();
  const isPassed = isOver(event, useMinute());
  const color = event.category_color || getCategoryColor(event.category);
  const own = ANSWERS.find(({ status }) => status === answer && status !== 'not_going');
  const state = isCalledOff(event) ? 'Cancelled' : isPassed ? 'Passed' : null;
  const category = event.category && getEventCategoryLabel(event);
  const labels = [
    state && { text: state, color: state === 'Cancelled' ? roles.danger : '#9ca3af' },
    own && { text: own.label, color: answer === 'maybe' ? SIGNAL.warning : SIGNAL.success },
    category && { text: category, color },
  ].filter((label) => !!label);
  const title = event.title || 'Untitled Yolv';
  const day = showDate ? shortDate(event.event_date, { weekday: true }) : '';
  const place = usePlaceText(event);
  const where = !!place && (
    <View style={[styles.fact, styles.long]}>
      <Icon name="map-pin" size={13} color="muted" />
      <PlaceText event={event} variant="caption" />
    </View>
  );
  return (
    <View
      style={[
        styles.card,
        { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
      ]}
    >
      <View style={styles.inside}>
        <View style={[styles.bar, { backgroundColor: isPassed ? '#9ca3af' : color }]} />
      </View>
      <EventRow
        title={title}
        titleLines={2}
        picture={eventImageUrl(event)}
        size={PICTURE}
        isFaded={isPassed}
        label={[
          title,
          day,
          event.event_time,
          place,
          ...labels.map(({ text }) => text),
          `${vibing(event)} vibing`,
        ]
          .filter(Boolean)
          .join(', ')}
        onPress={() => onPress(event)}
        style={styles.row}
      >
        <View style={styles.line}>
          {!!day && (
            <Text variant="small" color="primaryInk" style={styles.whole}>
              {day}
            </Text>
          )}
          {!!event.event_time && (
            <View style={styles.fact}>
              <Icon name="clock" size={13} color="muted" />
              <Text variant="caption">{event.event_time}</Text>
            </View>
          )}
          {!showDate && where}
        </View>
        {showDate && where}
        <View style={[styles.line, styles.foot]}>
          <View style={styles.labels}>
            {labels.slice(0, MOST_LABELS).map((label) => (
              <View key={label.text} style={[styles.label, { backgroundColor: roles.soft(label.color) }]}>
                <Text variant="over" numberOfLines={1} color={roles.softInk(label.color)}>
                  {label.text}
                </Text>
              </View>
            ))}
          </View>
          <Icon name="zap" size={14} color="primaryInk" />
          <Text variant="label" color="primaryInk">
            {vibing(event)}
          </Text>
        </View>
      </EventRow>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: RADIUS.glass },
  // The row's own ring reaches beyond the card.
  inside: { position: 'absolute', inset: 0, borderRadius: RADIUS.glass - 1, overflow: 'hidden' },
  bar: { width: 4, height: '100%' },
  row: { paddingVertical: 12, paddingLeft: 15, paddingRight: 13, borderRadius: RADIUS.glass },
  line: { width: '100%', flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  foot: { marginTop: SPACING.xs, gap: SPACING.xs },
  fact: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  long: { flexShrink: 1, minWidth: 0 },
  whole: { flexShrink: 0 },
  // What does not fit beside the first one wraps out of sight.
  labels: {
    flex: 1,
    minWidth: 0,
    height: 22,
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: SPACING.xs,
    overflow: 'hidden',
  },
  label: {
    height: 22,
    maxWidth: '100%',
    justifyContent: 'center',
    paddingHorizontal: 8,
    borderRadius: RADIUS.badge,
  },
});
