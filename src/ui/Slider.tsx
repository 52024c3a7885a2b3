import NativeSlider from '@react-native-community/slider';
import { useRef } from 'react';
import { StyleSheet } from 'react-native';
import { useRoles } from '../theme';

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
  onRest: (value: number) => void;
}

export function Slider({ label, min, max, value, step = 1, unit = '', onMove, onRest }: SliderProps) {
  const roles = useRoles();
  const isHeld = useRef(false);
  return (
    <NativeSlider
      accessibilityLabel={label}
      accessibilityValue={{ min, max, now: value, text: value + unit }}
      minimumValue={min}
      maximumValue={max}
      step={step}
      value={value}
      onSlidingStart={() => {
        isHeld.current = true;
      }}
      // A screen reader moves it step by step, and never lets go.
      onValueChange={(now) => (isHeld.current ? onMove(now) : onRest(now))}
      onSlidingComplete={(now) => {
        isHeld.current = false;
        onRest(now);
      }}
      minimumTrackTintColor={roles.primary}
      maximumTrackTintColor={roles.fillStrong}
      thumbTintColor={roles.primary}
      style={styles.slider}
    />
  );
}

const styles = StyleSheet.create({ slider: { height: 44 } });
