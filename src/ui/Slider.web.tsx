/*
 * Draws a track and thumb from `value`, with a transparent range input on top that handles pointer
 * and keyboard. Moves go to `onMove`, and the drawing follows once the parent passes the new
 * value. The end of a change is caught by a native listener, which calls `onSlideEnd`.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useColors } from '../theme';
import type { SliderProps } from './Slider';

/**
 * Lets importers take the props type from `./Slider` on either platform.
 */
export type { SliderProps };

const THUMB_SIZE = 22;

/** An invisible native range input above a styled track. */
export function Slider({ label, min, max, value, unit = '', onMove, onSlideEnd }: SliderProps) {
  const colors = useColors();
  const field = useRef<HTMLInputElement>(null);
  const [isFocused, setFocused] = useState(false);
  // The filled part from 0 to 1; `max` must be greater than `min`.
  const share = (value - min) / (max - min);

  // Calls the latest `onSlideEnd` although the listener is attached once, and reads the number
  // from the input itself.
  const notifySlideEnd = useEffectEvent(() => onSlideEnd(Number(field.current!.value)));
  useEffect(() => {
    const input = field.current!;
    // React's `onChange` fires for every move; the native event only at the end.
    const onChange = () => notifySlideEnd();
    input.addEventListener('change', onChange);
    return () => input.removeEventListener('change', onChange);
  }, []);

  // The thumb shifts back by its share of its own width to stay within the track: at half way by
  // 11, which centres it, and at the end by 22. The input comes last so that it receives the
  // pointer. Its own focus outline is invisible at opacity 0, so the thumb shows one instead.
  return (
    <View style={styles.box}>
      <View style={[styles.track, { backgroundColor: colors.fillStrong }]}>
        <View style={[styles.track, { backgroundColor: colors.primary, width: `${share * 100}%` }]} />
      </View>
      <View
        style={[
          styles.thumb,
          {
            backgroundColor: colors.primary,
            left: `${share * 100}%`,
            transform: [{ translateX: -share * THUMB_SIZE }],
          },
          isFocused && {
            outlineWidth: 2,
            outlineStyle: 'solid',
            outlineOffset: 2,
            outlineColor: colors.primaryInk,
          },
        ]}
      />
      <input
        ref={field}
        type="range"
        aria-label={label}
        aria-valuetext={value + unit}
        min={min}
        max={max}
        value={value}
        onChange={(event) => onMove(Number(event.target.value))}
        onFocus={(event) => setFocused(event.target.matches(':focus-visible'))}
        onBlur={() => setFocused(false)}
        style={{
          position: 'absolute',
          inset: 0,
          width: '100%',
          height: '100%',
          margin: 0,
          opacity: 0,
          cursor: 'pointer',
        }}
      />
    </View>
  );
}

/**
 * The thumb's top of 11 centres it in the box: (44 - 22) / 2.
 */
const styles = StyleSheet.create({
  box: { height: 44, justifyContent: 'center' },
  track: { height: 6, borderRadius: 3 },
  thumb: {
    position: 'absolute',
    top: 11,
    width: THUMB_SIZE,
    height: THUMB_SIZE,
    borderRadius: THUMB_SIZE / 2,
  },
});
