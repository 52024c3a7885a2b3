import NativeSlider from '@react-native-community/slider';
import { useRef } from 'react';
import { StyleSheet } from 'react-native';
import { useColors } from '../theme';

export interface SliderProps {
  /** What is set with it, for screen readers. */
  label: string;
  min: number;
  max: number;
  value: number;
  step?: number;
  unit?: string;
  /** While it is drawn, in steps. */
  onMove: (value: number) => void;
  /** Once it rests. */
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
      // A screen reader moves it step by step, and never lets go.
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
