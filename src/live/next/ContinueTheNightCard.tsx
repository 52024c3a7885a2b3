import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { withKmUnit } from '../../core/text/numbers';
import { readNextStops } from '../../data/events/feeds/nextStops';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { EventRow } from '../../eventkit/EventRow';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { useIsEventListed } from '../../eventkit/eventStore';
import { openEvent } from '../../shell/screens';
import type { EventSlotProps } from '../../shell/slots';
import { SPACING } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import {
  endMs,
  MAX_NEXT_START_MS,
  MIN_NEXT_START_MS,
  type NextStopSuggestion,
  resolveClashes,
  suggestNextStops,
} from './nightPlanner';

/** Returns e.g. "21:30 · 2 km · close by". */
function suggestionText({ event, distanceKm, reasons }: NextStopSuggestion<Event>) {
  const km = distanceKm !== null && withKmUnit(distanceKm < 1 ? '<1' : Math.round(distanceKm));
  return [event.event_time?.slice(0, 5), km, reasons[0]].filter(Boolean).join(' · ');
}

/** Suggests events to visit after this one. */
export default function ContinueTheNightCard({ event, userId }: EventSlotProps) {
  const now = useMinute().getTime();
  const end = endMs(event);
  const { value } = useRead(`${event.id} ${event.city} ${end} ${userId}`, () =>
    readNextStops({
      event,
      userId,
      from: new Date(end + MIN_NEXT_START_MS),
      to: new Date(end + MAX_NEXT_START_MS),
    }),
  );
  const isListed = useIsEventListed();
  const options = { now, userLat: event.lat, userLon: event.lon };
  const stops = suggestNextStops(event, value?.filter(isListed), options);
  if (!stops.length) return null;
  const { type, reason } = resolveClashes(
    stops.slice(0, 2).map((stop) => stop.event),
    options,
  );
  return (
    <Section title="Continue the night" icon="arrow-right-circle" invitation="" isUsed>
      <Text variant="caption" style={styles.line}>
        Where to go after this one
      </Text>
      {type !== 'free' && (
        <View style={styles.verdict}>
          <Icon name={type === 'both' ? 'check-circle' : 'git-branch'} size={16} color="primaryInk" />
          <Text variant="cardBody" numberOfLines={2} style={styles.words}>
            {reason}
          </Text>
        </View>
      )}
      {stops.map((stop) => (
        <EventRow
          key={stop.event.id}
          title={stop.event.title}
          picture={eventImageUrl(stop.event)}
          label={`${stop.event.title}, ${suggestionText(stop)}`}
          end={<Icon name="arrow-up-right" size={18} color="muted" />}
          onPress={() => void openEvent(stop.event)}
        >
          <Text variant="caption">{suggestionText(stop)}</Text>
        </EventRow>
      ))}
    </Section>
  );
}

const styles = StyleSheet.create({
  line: { marginTop: -SPACING.sm, marginBottom: SPACING.sm },
  verdict: { flexDirection: 'row', gap: SPACING.sm, marginBottom: SPACING.xs },
  words: { flex: 1 },
});
