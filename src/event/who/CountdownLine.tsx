import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { counted } from '../../core/text/grouped';
import type { TimeLeft } from '../../core/time/timeLeft';
import { daysUntil } from '../../eventkit/eventText';
import { SPACING } from '../../theme';
import { Countdown } from '../../ui/Countdown';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';

const two = (value: number) => String(value).padStart(2, '0');

/** Two digits beside the letter of their unit. */
function CountdownUnit({ value, label }: { value: number; label: string }) {
  return (
    <View style={styles.unit}>
      <Text variant="caption" color="primaryInk" style={styles.digits}>
        {two(value)}
      </Text>
      <Text variant="caption">{label}</Text>
    </View>
  );
}

type Unit = [label: string, value: number];

const unitsOf = ({ days, hours, minutes, seconds }: TimeLeft): Unit[] => [
  ...(days ? [['D', days] as Unit] : []),
  ['H', hours],
  ['M', minutes],
  ...(days ? [] : [['S', seconds] as Unit]),
];

const spoken = ({ days, hours, minutes }: TimeLeft) =>
  `${days ? `${counted(days, 'day')}, ` : ''}${counted(hours, 'hour')} and ${counted(minutes, 'minute')}`;

/** How long until it starts: in days alone where no hour is named. Only the digits are drawn anew. */
export function CountdownLine({ page: { event, start } }: OfPage) {
  const days = useNow((now) => (event.event_time ? null : daysUntil(event.event_date ?? '', now)));
  return (
    <View style={styles.line}>
      <Countdown to={start ?? 0}>
        {(left) => {
          const units: Unit[] = days === null ? unitsOf(left) : [['D', days]];
          const name = `${days === null ? spoken(left) : counted(days, 'day')} until the Yolv`;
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
