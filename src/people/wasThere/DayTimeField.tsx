import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useToday } from '../../core/hooks/useMinute';
import { calendarDate, calendarDay, clockAt, clockText, dateAt, localDay } from '../../core/time/time';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { CalendarPicker } from '../../ui/pickers/CalendarPicker';
import { TimePicker } from '../../ui/pickers/TimePicker';
import { Text } from '../../ui/Text';
import { dayOf, firstDay } from './window';

interface Props {
  label: string;
  value: number;
  onChange: (value: number) => void;
}

/** A day and a time: the day is chosen first, then the time. */
export function DayTimeField({ label, value, onChange }: Props) {
  const roles = useRoles();
  const [open, setOpen] = useState<'day' | 'time' | null>(null);
  const [day, setDay] = useState('');
  const today = useToday();
  const clock = clockAt(value);
  return (
    <View style={styles.field}>
      <Text variant="over">{label}</Text>
      <PressableScale
        accessibilityLabel={`${label}: ${dayOf(value)}, ${clockText(value)}`}
        accessibilityHint="Chooses another day and time"
        scaleTo={0.98}
        onPress={() => setOpen('day')}
        style={[styles.box, { backgroundColor: roles.fill }]}
      >
        <Icon name="clock" size={18} color="muted" />
        <View style={styles.words}>
          <Text variant="row" style={styles.time}>
            {clockText(value)}
          </Text>
          <Text variant="small" color="muted">
            {dayOf(value)}
          </Text>
        </View>
      </PressableScale>
      <CalendarPicker
        visible={open === 'day'}
        onClose={() => setOpen(null)}
        value={calendarDate(localDay(value))}
        minDate={calendarDate(firstDay(today))}
        maxDate={calendarDate(today)}
        onConfirm={(date) => {
          setDay(calendarDay(date));
          setOpen('time');
        }}
      />
      <TimePicker
        visible={open === 'time'}
        onClose={() => setOpen(null)}
        initialHour={clock.getUTCHours()}
        initialMinute={clock.getUTCMinutes()}
        onConfirm={(hour, minute) => {
          setOpen(null);
          const chosen = dateAt(day, `${hour}:${String(minute).padStart(2, '0')}`);
          if (chosen) onChange(chosen.getTime());
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  field: { flex: 1, gap: 6 },
  box: {
    minHeight: 52,
    borderRadius: RADIUS.input,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: SPACING.md,
    paddingVertical: 6,
  },
  words: { flexShrink: 1 },
  time: { fontVariant: ['tabular-nums'], fontWeight: '800' },
});
