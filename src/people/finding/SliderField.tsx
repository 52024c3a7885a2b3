import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Slider, type SliderProps } from '../../ui/Slider';
import { Text } from '../../ui/Text';

/** A slider with its ends and its value. It may move further than it is let: at rest it stands where it was put. */
export function SliderField({ value, onRest, ...slider }: Omit<SliderProps, 'onMove'>) {
  const { label, min, max, unit = '' } = slider;
  const [moving, setMoving] = useState<number | null>(null);
  const shown = moving ?? value;
  return (
    <View>
      <Text variant="over">{label}</Text>
      <View style={styles.figures}>
        <Text variant="small">{min + unit}</Text>
        <Text variant="row" color="primaryInk">
          {shown + unit}
        </Text>
        <Text variant="small">{max + unit}</Text>
      </View>
      <Slider
        {...slider}
        value={shown}
        onMove={setMoving}
        onRest={(next) => {
          setMoving(null);
          onRest(next);
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  figures: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    alignItems: 'center',
    marginTop: SPACING.xs,
  },
});
