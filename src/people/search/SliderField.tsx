/*
 * Shows a slider with its limits and current value, keeping the position during a drag to itself
 * and reporting only the final one to the parent.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Slider, type SliderProps } from '../../ui/Slider';
import { Text } from '../../ui/Text';

/** Slider with labels. On release it returns to the value that the parent accepted. */
export function SliderField({ value, onSlideEnd, ...slider }: Omit<SliderProps, 'onMove'>) {
  const { label, min, max, unit = '' } = slider;
  // Null when no drag is running; the parent's `value` then shows. A dragged 0 still counts,
  // because `??` skips only null and undefined.
  const [draggedValue, setDraggedValue] = useState<number | null>(null);
  const displayedValue = draggedValue ?? value;
  return (
    <View>
      <Text variant="over">{label}</Text>
      <View style={styles.figures}>
        <Text variant="small">{min + unit}</Text>
        <Text variant="row" color="primaryInk">
          {displayedValue + unit}
        </Text>
        <Text variant="small">{max + unit}</Text>
      </View>
      <Slider
        {...slider}
        value={displayedValue}
        onMove={setDraggedValue}
        onSlideEnd={(next) => {
          // Without this, a release at 57 would keep covering the 44 that the parent accepted.
          setDraggedValue(null);
          onSlideEnd(next);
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
