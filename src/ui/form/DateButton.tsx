import { useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { useToday } from '../../core/hooks/useMinute';
import { shortDate } from '../../core/time/dates';
import { fromDeviceDate, toDeviceDate } from '../../core/time/time';
import { CalendarPicker } from '../pickers/CalendarPicker';
import { PickerButton } from './PickerButton';

interface DateButtonProps {
  label: string;
  /** Button text while no day is selected. */
  empty: string;
  /** Text before the selected day: "Ends ". */
  before?: string;
  icon?: string;
  day: string | null;
  /** The first selectable day. Default: today. */
  from?: string | null;
  onPick: (day: string) => void;
  onClear?: () => void;
  hasError?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** A button that shows a day and opens a calendar to change it. */
export function DateButton({
  label,
  empty,
  before = '',
  icon = 'calendar',
  day,
  from,
  onPick,
  onClear,
  hasError,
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
        hasError={hasError}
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
