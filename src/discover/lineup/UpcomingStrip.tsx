import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { shortDate } from '../../core/time/dates';
import { eventStart } from '../../core/time/time';
import { CalendarManager } from '../../data/events/feeds/calendarManager';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { getCategoryColor } from '../../eventkit/categories';
import { readEventList } from '../../eventkit/eventReads';
import { useEvent, useIsEventListed } from '../../eventkit/eventStore';
import { useCityIfElsewhere } from '../../eventkit/locationText';
import { GUTTER, RADIUS, SPACING, useColors } from '../../theme';
import { PressableScale } from '../../ui/PressableScale';
import { Rail } from '../../ui/Rail';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';

const MAX_EVENTS = 8;

/** Height of heading and cards with two-line titles. */
const STRIP_HEIGHT = 130;

interface Props {
  /** Selected day; its events are listed above. */
  day: string;
  /** Increases when the events may have changed. */
  refreshKey: number;
  onSelect: (day: string) => void;
}

/** The next events; a tap selects their day. */
export function UpcomingStrip({ day, refreshKey, onSelect }: Props) {
  const isListed = useIsEventListed();
  const now = useMinute();
  const { state, value } = useRead(
    'upcoming',
    () => readEventList(() => CalendarManager.fetchUpcoming(MAX_EVENTS, new Date(), day)),
    `${day} ${refreshKey}`,
  );
  const events = (value ?? []).filter(
    (event) => isListed(event) && event.event_date !== day && Number(eventStart(event)) > now.getTime(),
  );
  if (state === 'loading' && !value) return <Skeleton height={STRIP_HEIGHT} radius={RADIUS.glass} />;
  if (!events.length) return null;
  return (
    <View style={styles.section}>
      <Text variant="over" role="heading">
        Coming up
      </Text>
      <Rail label="Coming up" bleed={GUTTER}>
        {events.map((event) => (
          <UpcomingCard key={event.id} event={event} onSelect={onSelect} />
        ))}
      </Rail>
    </View>
  );
}

function UpcomingCard({ event: initialEvent, onSelect }: { event: Event } & Pick<Props, 'onSelect'>) {
  const event = useEvent(initialEvent);
  const colors = useColors();
  const city = useCityIfElsewhere(event);
  const day = event.event_date ?? '';
  const color = event.category_color || getCategoryColor(event.category);
  return (
    <PressableScale
      accessibilityLabel={[event.title, shortDate(day), event.event_time, city].filter(Boolean).join(', ')}
      onPress={() => onSelect(day)}
      style={[styles.card, { backgroundColor: colors.fill }]}
    >
      <View style={styles.date}>
        <View style={[styles.dot, { backgroundColor: color }]} />
        <Text variant="label" color="primaryInk">
          {shortDate(day)}
        </Text>
      </View>
      <Text variant="cardBody" numberOfLines={2} style={styles.title}>
        {event.title || 'Untitled Yolv'}
      </Text>
      {!!event.event_time && <Text variant="small">{event.event_time}</Text>}
      {!!city && (
        <Text variant="small" numberOfLines={1}>
          {city}
        </Text>
      )}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  section: { gap: SPACING.sm, paddingTop: SPACING.sm },
  card: { width: 130, minHeight: 96, padding: 12, gap: SPACING.xs, borderRadius: RADIUS.glass },
  date: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 7, height: 7, borderRadius: 4 },
  title: { flex: 1, fontWeight: '700' },
});
