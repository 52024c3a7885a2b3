import { useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { formatClock } from '../../core/time/time';
import { TimePicker } from '../pickers/TimePicker';
import { PickerButton } from './PickerButton';

interface TimeButtonProps {
  label: string;
  icon?: string;
  empty: string;
  /** Where the wheels stand at first. */
  hour: number;
  minute: number;
  isSet: boolean;
  /** What the button says of the time; "19:30" when left out. */
  text?: string;
  onPick: (hour: number, minute: number) => void;
  onClear?: () => void;
  style?: StyleProp<ViewStyle>;
}

/** A time of day, and the wheels it is chosen with. */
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
