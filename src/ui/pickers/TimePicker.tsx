/*
 * Lets the user choose an hour and a minute on two wheels and reports them when the button is
 * pressed. The outer component supplies the dialog and the defaults, and the inner one holds the
 * selection. Turning a wheel changes that inner state alone, so the caller hears nothing until
 * confirmation.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Button } from '../Button';
import { Sheet } from '../overlay/Sheet';
import { Text } from '../Text';
import { WheelColumn } from './WheelColumn';
import { twoDigits, WHEEL_HEIGHT, WHEEL_PADDING, WHEEL_ROW_HEIGHT } from './wheel';

export type TimePickerProps = {
  visible: boolean;
  onClose: () => void;
  /** Called with the selected time. The caller closes the picker. */
  onConfirm: (hour: number, minute: number) => void;
  /**
   * From 0 to 23, as the hour wheel has 24 rows; 20 if omitted.
   */
  initialHour?: number;
  /**
   * From 0 to 59; 0 if omitted.
   */
  initialMinute?: number;
};

/** A dialog with two wheels for the hour and minute. Starts at the initial time each time it opens. */
export function TimePicker({ visible, initialHour = 20, initialMinute = 0, ...rest }: TimePickerProps) {
  return (
    <Sheet
      kind="dialog"
      width={280}
      visible={visible}
      onClose={rest.onClose}
      label="Pick a Time"
      header={null}
    >
      <Wheels key={`${initialHour}:${initialMinute}`} hour={initialHour} minute={initialMinute} {...rest} />
    </Sheet>
  );
}

export default TimePicker;

/**
 * Holds the selection apart from the dialog, so that a change of key in `TimePicker` can reset it.
 */
function Wheels({
  hour: firstHour,
  minute: firstMinute,
  onConfirm,
}: Pick<TimePickerProps, 'onConfirm'> & { hour: number; minute: number }) {
  // The props are read at mounting only. When the initial time goes from 20:00 to 21:30, the key
  // changes with it, and the new instance starts at 21:30.
  const [hour, setHour] = useState(firstHour);
  const [minute, setMinute] = useState(firstMinute);
  return (
    <>
      <Text variant="heading" center style={styles.title}>
        Pick a Time
      </Text>
      <View style={styles.wheels}>
        <WheelColumn label="Hour" items={24} selected={hour} onSelect={setHour} />
        <Text style={styles.colon} aria-hidden>
          :
        </Text>
        <WheelColumn label="Minute" items={60} selected={minute} onSelect={setMinute} />
      </View>
      <Text color="primaryInk" center style={styles.preview} accessibilityLiveRegion="polite">
        {`${twoDigits(hour)}:${twoDigits(minute)}`}
      </Text>
      <Button label="Confirm Time" wide onPress={() => onConfirm(hour, minute)} />
    </>
  );
}

/**
 * The colon is one row high and starts at the padding above the middle row, less 3, so it stands
 * beside the selected numbers. Changes to the wheel's measures carry over to it.
 */
const styles = StyleSheet.create({
  title: { fontWeight: '900', marginTop: 22, marginBottom: 18 },
  wheels: { flexDirection: 'row', height: WHEEL_HEIGHT },
  colon: {
    fontSize: 30,
    lineHeight: WHEEL_ROW_HEIGHT,
    fontWeight: '900',
    marginTop: WHEEL_PADDING - 3,
    marginHorizontal: SPACING.xs + 2,
  },
  preview: {
    fontSize: 26,
    lineHeight: 32,
    fontWeight: '900',
    letterSpacing: 3,
    marginTop: 14,
    marginBottom: 18,
  },
});
