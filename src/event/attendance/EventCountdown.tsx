import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { pluralize } from '../../core/text/numbers';
import type { TimeLeft } from '../../core/time/timeLeft';
import { daysUntil } from '../../eventkit/eventText';
import { SPACING } from '../../theme';
import { Countdown } from '../../ui/Countdown';
import { Text } from '../../ui/Text';
import type { EventPageProps } from '../useEventPage';

const padTwo = (value: number) => String(value).padStart(2, '0');

/** Shows a two-digit number with its unit. */
function CountdownUnit({ value, label }: { value: number; label: string }) {
  return (
    <View style={styles.unit}>
      <Text variant="caption" color="primaryInk" style={styles.digits}>
        {padTwo(value)}
      </Text>
      <Text variant="caption">{label}</Text>
    </View>
  );
}

type LabeledTimeUnit = [label: string, value: number];

const countdownUnitsOf = ({ days, hours, minutes, seconds }: TimeLeft): LabeledTimeUnit[] => [
  ...(days ? [['D', days] as LabeledTimeUnit] : []),
  ['H', hours],
  ['M', minutes],
  ...(days ? [] : [['S', seconds] as LabeledTimeUnit]),
];

const spokenCountdown = ({ days, hours, minutes }: TimeLeft) =>
  `${days ? `${pluralize(days, 'day')}, ` : ''}${pluralize(hours, 'hour')} and ${pluralize(minutes, 'minute')}`;

/**
 * Shows the time until the event starts, or only the days if it has no start time. Only the digits re-render
 * every second.
 */
export function EventCountdown({ page: { event, start } }: EventPageProps) {
  const days = useNow((now) => (event.event_time ? null : daysUntil(event.event_date ?? '', now)));
  return (
    <View style={styles.line}>
      <Countdown to={start ?? 0}>
        {(left) => {
          const units: LabeledTimeUnit[] = days === null ? countdownUnitsOf(left) : [['D', days]];
          const name = `${days === null ? spokenCountdown(left) : pluralize(days, 'day')} until the Yolv`;
          return (
            <View accessible role="timer" aria-label={name} style={styles.units}>
              {units.map(([label, value]) => (
                <CountdownUnit key={label} label={label} value={value} />
              ))}
            </View>
          );
        }}
      </Countdown>
      <Text variant="caption">until the Yolv</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', flexWrap: 'wrap', columnGap: SPACING.sm },
  units: { flexDirection: 'row', gap: SPACING.sm },
  unit: { flexDirection: 'row', gap: 3 },
  digits: { fontWeight: '900', fontVariant: ['tabular-nums'] },
});
