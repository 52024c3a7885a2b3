import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useToday } from '../../core/hooks/useMinute';
import {
  formatTimeOfDay,
  fromDeviceDate,
  instantAt,
  localDay,
  toDeviceDate,
  toLocalClock,
} from '../../core/time/time';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { CalendarPicker } from '../../ui/pickers/CalendarPicker';
import { TimePicker } from '../../ui/pickers/TimePicker';
import { Text } from '../../ui/Text';
import { dayLabelOf, earliestSearchDay } from './searchPeriod';

interface Props {
  label: string;
  value: number;
  onChange: (value: number) => void;
}

/** Selects a day, then a time. */
export function PastTimeField({ label, value, onChange }: Props) {
  const colors = useColors();
  const [open, setOpen] = useState<'day' | 'time' | null>(null);
  const [day, setDay] = useState('');
  const today = useToday();
  const clock = toLocalClock(value);
  return (
    <View style={styles.field}>
      <Text variant="over">{label}</Text>
      <PressableScale
        accessibilityLabel={`${label}: ${dayLabelOf(value)}, ${formatTimeOfDay(value)}`}
        accessibilityHint="Chooses another day and time"
        scaleTo={0.98}
        onPress={() => setOpen('day')}
        style={[styles.box, { backgroundColor: colors.fill }]}
      >
        <Icon name="clock" size={18} color="muted" />
        <View style={styles.words}>
          <Text variant="row" style={styles.time}>
            {formatTimeOfDay(value)}
          </Text>
          <Text variant="small" color="muted">
            {dayLabelOf(value)}
          </Text>
        </View>
      </PressableScale>
      <CalendarPicker
        visible={open === 'day'}
        onClose={() => setOpen(null)}
        value={toDeviceDate(localDay(value))}
        minDate={toDeviceDate(earliestSearchDay(today))}
        maxDate={toDeviceDate(today)}
        onConfirm={(date) => {
          setDay(fromDeviceDate(date));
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
          const selectedTime = instantAt(day, `${hour}:${String(minute).padStart(2, '0')}`);
          if (selectedTime) onChange(selectedTime.getTime());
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
