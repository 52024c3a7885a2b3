import { useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { formatClock } from '../../core/time/time';
import { TimePicker } from '../pickers/TimePicker';
import { PickerButton } from './PickerButton';

interface TimeButtonProps {
  label: string;
  icon?: string;
  empty: string;
  /** Initial hour of the picker. */
  hour: number;
  /** Initial minute of the picker. */
  minute: number;
  isSet: boolean;
  /** Text for the selected time. Default: "19:30". */
  text?: string;
  onPick: (hour: number, minute: number) => void;
  onClear?: () => void;
  style?: StyleProp<ViewStyle>;
}

/** A button that shows a time and opens a picker to change it. */
export function TimeButton({
  label,
  icon,
  empty,
  hour,
  minute,
  isSet,
  text = formatClock(hour, minute),
  onPick,
  onClear,
  style,
}: TimeButtonProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <PickerButton
        icon={icon}
        label={label}
        text={isSet ? text : empty}
        isSet={isSet}
        onPress={() => setOpen(true)}
        onClear={onClear}
        style={style}
      />
      <TimePicker
        visible={isOpen}
        onClose={() => setOpen(false)}
        initialHour={hour}
        initialMinute={minute}
        onConfirm={(pickedHour, pickedMinute) => {
          setOpen(false);
          onPick(pickedHour, pickedMinute);
        }}
      />
    </>
  );
}
