import { StyleSheet, View } from 'react-native';
import { useMinute } from '../core/hooks/useMinute';
import { groupThousands } from '../core/text/numbers';
import { shortDate, weekdayName } from '../core/time/dates';
import { hasBegun, isOver } from '../data/events/eventHours';
import type { Event } from '../data/records';
import { getCategoryColor, getEventCategoryLabel } from '../eventkit/categories';
import { EventLocationText } from '../eventkit/EventLocationText';
import { EventRow } from '../eventkit/EventRow';
import { isCalledOff } from '../eventkit/eventAvailability';
import { eventImageUrl } from '../eventkit/eventMedia';
import { useEvent, useStoredViewerStatus } from '../eventkit/eventStore';
import { vibeCountOf } from '../eventkit/eventText';
import { useLocationText } from '../eventkit/locationText';
import { RSVP_OPTIONS } from '../eventkit/rsvp/rsvpOptions';
import { ROW_GAP, SIGNAL_COLORS, SPACING, useColors } from '../theme';
import { Icon } from '../ui/Icon';
import { Skeleton } from '../ui/Skeleton';
import { Text } from '../ui/Text';
import { useIsTextLarge } from '../ui/useIsTextLarge';

const PICTURE_SIZE = 64;

export interface CalEventCardProps {
  event: Event;
  /** Shows the date, for lists of several days. */
  showDate?: boolean;
  onPress: (event: Event) => void;
}

/** List row of an event, for the lineup and search results. */
export function CalEventCard({ event: initialEvent, showDate = false, onPress }: CalEventCardProps) {
  const event = useEvent(initialEvent);
  const { rsvp } = useStoredViewerStatus(event.id);
  const colors = useColors();
  const now = useMinute();
  const isTextLarge = useIsTextLarge();
  const isPast = isOver(event, now);
  const isRunning = !isPast && !isCalledOff(event) && hasBegun(event, now);
  const ownRsvp = RSVP_OPTIONS.find(({ status }) => status === rsvp && status !== 'not_going');
  const state = isCalledOff(event) ? 'Cancelled' : isPast ? 'Passed' : null;
  const category = event.category && getEventCategoryLabel(event);
  const labels = [
    state && { text: state, color: state === 'Cancelled' ? colors.danger : colors.muted },
    ownRsvp && {
      text: ownRsvp.label,
      color: rsvp === 'maybe' ? SIGNAL_COLORS.warning : SIGNAL_COLORS.success,
    },
    category && { text: category, color: event.category_color || getCategoryColor(event.category) },
  ].filter((label) => !!label);
  const title = event.title || 'Untitled Yolv';
  const day = showDate ? shortDate(event.event_date, { weekday: true }) : '';
  const locationText = useLocationText(event);
  return (
    <EventRow
      title={title}
      titleLines={isTextLarge ? 3 : 2}
      picture={eventImageUrl(event)}
      size={PICTURE_SIZE}
      isFaded={isPast}
      label={[
        title,
        day,
        event.event_time,
        isRunning && 'now',
        locationText,
        ...labels.map(({ text }) => text),
        `${vibeCountOf(event)} vibing`,
      ]
        .filter(Boolean)
        .join(', ')}
      onPress={() => onPress(event)}
      start={
        <View style={styles.when}>
          {!!day && (
            <>
              <Text variant="small">{weekdayName(event.event_date).slice(0, 3)}</Text>
              <Text variant="small" color={isPast ? 'muted' : 'primaryInk'} style={styles.heavy}>
                {shortDate(event.event_date)}
              </Text>
            </>
          )}
          {!!event.event_time && (
            <Text
              variant={day ? 'small' : 'row'}
              color={day || isPast ? 'muted' : 'text'}
              style={[styles.time, !day && styles.heavy]}
            >
              {event.event_time}
            </Text>
          )}
          {isRunning && (
            <Text variant="small" color={colors.ink(SIGNAL_COLORS.success)}>
              now
            </Text>
          )}
        </View>
      }
      style={[styles.row, { borderBottomColor: colors.line }]}
    >
      {!!locationText && <EventLocationText event={event} variant="caption" />}
      <View style={styles.foot}>
        <Text variant="over" numberOfLines={isTextLarge ? labels.length : 1} style={styles.labels}>
          {labels.map(({ text, color }, index) => (
            <Text key={text} variant="over" color={colors.ink(color)}>
              {index ? `${isTextLarge ? '\n' : '\u2002'}${text}` : text}
            </Text>
          ))}
        </Text>
        <Icon name="zap" size={14} color="muted" />
        <Text variant="label" color="muted">
          {groupThousands(vibeCountOf(event))}
        </Text>
      </View>
    </EventRow>
  );
}

export const EventRowSkeleton = () => (
  <View style={[styles.row, styles.skeleton]}>
    <View style={styles.when}>
      <Skeleton width={40} height={14} />
    </View>
    <Skeleton width={PICTURE_SIZE} height={PICTURE_SIZE} radius={12} />
    <View style={styles.lines}>
      <Skeleton width="70%" height={14} />
      <Skeleton width="50%" height={10} />
      <Skeleton width="35%" height={10} />
    </View>
  </View>
);

const styles = StyleSheet.create({
  row: {
    minHeight: 88,
    alignItems: 'flex-start',
    paddingTop: 12,
    paddingBottom: 11,
    borderBottomWidth: 1,
    borderRadius: 0,
  },
  when: { minWidth: 46, flexShrink: 0 },
  time: { fontVariant: ['tabular-nums'] },
  heavy: { fontWeight: '800' },
  foot: { width: '100%', flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  labels: { flex: 1, minWidth: 0 },
  skeleton: { flexDirection: 'row', gap: ROW_GAP, borderBottomColor: 'transparent' },
  lines: { flex: 1, gap: SPACING.sm, paddingTop: SPACING.xs },
});
