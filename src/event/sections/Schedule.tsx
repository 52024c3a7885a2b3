import { StyleSheet, View } from 'react-native';
import { longDate } from '../../core/time/dates';
import { addDays } from '../../core/time/time';
import type { Event, ScheduleSlot } from '../../data/records';
import type { EventSection } from '../../shell/slots';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { SectionHeader } from '../../ui/SectionHeader';
import { Text } from '../../ui/Text';

/** The slots by their day, in the order they were posted. */
function byDay(schedule: ScheduleSlot[]) {
  const days = new Map<number, ScheduleSlot[]>();
  for (const slot of schedule) {
    const day = Number(slot.day) || 1;
    days.set(day, [...(days.get(day) ?? []), slot]);
  }
  return [...days].sort(([a], [b]) => a - b);
}

const dayName = ({ event_date }: Event, day: number) =>
  longDate(event_date && addDays(event_date, day - 1)) || `Day ${day}`;

/** What happens when, as it was posted. */
export default function Schedule({ event }: Pick<EventSection, 'event'>) {
  const roles = useRoles();
  const days = byDay(event.schedule ?? []);
  if (!days.length) return null;
  return (
    <View role="region" aria-label="Schedule" style={styles.section}>
      <SectionHeader title="Schedule" style={styles.title} />
      {days.map(([day, slots]) => (
        <View key={day} style={styles.day}>
          {days.length > 1 && <Text variant="over">{dayName(event, day)}</Text>}
          <View style={[styles.panel, { backgroundColor: roles.surface, borderColor: roles.edge }]}>
            {slots.map(({ time, title, performer, notes }, at) => (
              <View
                key={`${at} ${time} ${title}`}
                style={[styles.slot, at > 0 && { borderTopWidth: 1, borderTopColor: roles.line }]}
              >
                <Text variant="row" color="primaryInk" style={styles.time}>
                  {time}
                </Text>
                <View style={styles.words}>
                  <Text variant="row">{title || performer}</Text>
                  {!!title && !!performer && <Text variant="caption">{performer}</Text>}
                  {!!notes && <Text variant="caption">{notes}</Text>}
                </View>
              </View>
            ))}
          </View>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
  title: { marginTop: 0 },
  day: { gap: SPACING.sm },
  panel: { borderWidth: 1, borderRadius: RADIUS.glass, paddingHorizontal: SPACING.md },
  slot: { flexDirection: 'row', gap: ROW_GAP, paddingVertical: ROW_GAP },
  time: { minWidth: 48, fontVariant: ['tabular-nums'] },
  words: { flex: 1, minWidth: 0 },
});
