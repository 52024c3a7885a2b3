import { useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { useToday } from '../../core/hooks/useMinute';
import { shortDate } from '../../core/time/dates';
import { fromDeviceDate, toDeviceDate } from '../../core/time/time';
import { CalendarPicker } from '../pickers/CalendarPicker';
import { PickerButton } from './PickerButton';

interface DateButtonProps {
  label: string;
  /** What the button says while no day is chosen. */
  empty: string;
  /** Stands before a chosen day: "Ends ". */
  before?: string;
  icon?: string;
  day: string | null;
  /** The first day that can be chosen; today when left out. */
  from?: string | null;
  onPick: (day: string) => void;
  onClear?: () => void;
  fault?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** A day, and the calendar it is chosen from. */
export function DateButton({
  label,
  empty,
  before = '',
  icon = 'calendar',
  day,
  from,
  onPick,
  onClear,
  fault,
  style,
}: DateButtonProps) {
  const [isOpen, setOpen] = useState(false);
  const today = useToday();
  return (
    <>
      <PickerButton
        icon={icon}
        label={label}
        text={day ? before + shortDate(day, { year: true }) : empty}
        isSet={!!day}
        onPress={() => setOpen(true)}
        onClear={onClear}
        fault={fault}
        style={style}
      />
      <CalendarPicker
        visible={isOpen}
        onClose={() => setOpen(false)}
        value={day ? toDeviceDate(day) : null}
        minDate={toDeviceDate(from || today)}
        onConfirm={(date) => {
          setOpen(false);
          onPick(fromDeviceDate(date));
        }}
      />
    </>
  );
}
