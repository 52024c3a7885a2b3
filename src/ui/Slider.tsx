import NativeSlider from '@react-native-community/slider';
import { useRef } from 'react';
import { StyleSheet } from 'react-native';
import { useColors } from '../theme';

export interface SliderProps {
  /** Screen reader label. */
  label: string;
  min: number;
  max: number;
  value: number;
  step?: number;
  unit?: string;
  /** Called for every step while dragging. */
  onMove: (value: number) => void;
  /** Called when dragging ends. */
  onSlideEnd: (value: number) => void;
}

export function Slider({ label, min, max, value, step = 1, unit = '', onMove, onSlideEnd }: SliderProps) {
  const colors = useColors();
  const isDragging = useRef(false);
  return (
    <NativeSlider
      accessibilityLabel={label}
      accessibilityValue={{ min, max, now: value, text: value + unit }}
      minimumValue={min}
      maximumValue={max}
      step={step}
      value={value}
      onSlidingStart={() => {
        isDragging.current = true;
      }}
      // Screen readers change the value step by step without a drag, so `onSlidingComplete` never fires.
      onValueChange={(now) => (isDragging.current ? onMove(now) : onSlideEnd(now))}
      onSlidingComplete={(now) => {
        isDragging.current = false;
        onSlideEnd(now);
      }}
      minimumTrackTintColor={colors.primary}
      maximumTrackTintColor={colors.fillStrong}
      thumbTintColor={colors.primary}
      style={styles.slider}
    />
  );
}

const styles = StyleSheet.create({ slider: { height: 44 } });
