import { StyleSheet, View } from 'react-native';
import { useNow } from '../core/hooks/useMinute';
import { groupThousands, pluralize } from '../core/text/numbers';
import { shortDate } from '../core/time/dates';
import { localDay } from '../core/time/time';
import { isOver } from '../data/events/eventHours';
import type { Event } from '../data/records';
import { openEvent } from '../shell/screens';
import { SPACING, useColors } from '../theme';
import { Icon } from '../ui/Icon';
import { IconButton } from '../ui/IconButton';
import { Text } from '../ui/Text';
import { useIsTextLarge } from '../ui/useIsTextLarge';
import { EventRow } from './EventRow';
import { isCalledOff } from './eventAvailability';
import { eventImageUrl } from './eventMedia';
import { useEvent } from './eventStore';
import { eventDayText } from './eventTimeText';

interface EventListRowProps {
  event: Event;
  /** Shown at the end of the row. Defaults to the number of vibes. */
  mark?: { icon: string; label: string };
  /** Name of the organiser, if it isn't clear from the context. */
  host?: string | null;
  /** Button at the end of the row. Its accessibility label is `name` followed by the event's title. */
  action?: { icon: string; name: string; run: (event: Event) => void };
}

/**
 * Returns the day, such as "Tonight" or "Sat, 16 Jan". Past events include the year if it isn't the current
 * one.
 */
function dayLabelOf(event: Event, now: Date) {
  const isPast = isOver(event, now);
  if (!isPast && !isCalledOff(event)) return eventDayText(event, now);
  return shortDate(event.event_date, {
    year: isPast && event.event_date?.slice(0, 4) !== localDay(now).slice(0, 4),
  });
}

/** Shows an event in a list of a person's events. */
export function EventListRow({ event: initialEvent, mark, host, action }: EventListRowProps) {
  const event = useEvent(initialEvent);
  const colors = useColors();
  const isTextLarge = useIsTextLarge();
  const isPast = useNow((now) => isOver(event, now));
  const isCancelled = isCalledOff(event);
  const isFaded = isPast || isCancelled;
  // The organiser sees that the event is suspended and therefore hidden from others.
  const state = event.auto_hidden ? 'hidden' : isCancelled ? 'cancelled' : isPast ? 'passed' : '';
  const title = event.title || 'Untitled Yolv';
  const day = useNow((now) => dayLabelOf(event, now));
  const dateAndVenue = [day, event.venue_name].filter(Boolean).join(' · ');
  const vibes = event.vibe_count || 0;
  const organiser = host && `Organiser: @${host}`;
  const end = (
    <View style={styles.mark}>
      <Icon name={mark?.icon ?? 'zap'} size={15} color="muted" />
      <Text variant={mark ? 'label' : 'row'} color="muted" style={!mark && styles.number}>
        {mark?.label ?? groupThousands(vibes)}
      </Text>
    </View>
  );
  return (
    <View style={[styles.listed, { borderBottomColor: colors.line }]}>
      <View style={styles.row}>
        <EventRow
          title={title}
          picture={eventImageUrl(event)}
          size={56}
          titleLines={2}
          isFaded={isFaded}
          label={[title, dateAndVenue, state, mark?.label ?? pluralize(vibes, 'vibe'), organiser]
            .filter(Boolean)
            .join(', ')}
          onPress={() => openEvent(event)}
          end={!isTextLarge && end}
        >
          <Text variant="caption" numberOfLines={isTextLarge ? 2 : 1}>
            {day}
            {!!state && (
              <Text variant="caption" style={styles.state}>
                {` · ${state.toUpperCase()}`}
              </Text>
            )}
            {!!event.venue_name && `${day && ' · '}${event.venue_name}`}
          </Text>
          {organiser && (
            <Text variant="caption" numberOfLines={1} style={styles.host}>
              {organiser}
            </Text>
          )}
          {isTextLarge && end}
        </EventRow>
      </View>
      {action && (
        <IconButton
          kind="plain"
          icon={action.icon}
          size={36}
          iconSize={18}
          label={`${action.name} ${title}`}
          onPress={() => action.run(event)}
          style={styles.deed}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  listed: {
    flexDirection: 'row',
    alignItems: 'center',
    borderBottomWidth: 1,
    paddingBottom: SPACING.xs,
  },
  row: { flex: 1, minWidth: 0 },
  mark: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  number: { fontVariant: ['tabular-nums'], fontWeight: '800' },
  state: { fontWeight: '800' },
  host: { width: '100%' },
  deed: { marginLeft: SPACING.xs, marginRight: -SPACING.sm },
});
