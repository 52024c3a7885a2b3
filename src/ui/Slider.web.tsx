import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useRoles } from '../theme';
import type { SliderProps } from './Slider';

export type { SliderProps };

const THUMB = 22;

/** The browser's own slider, unseen above a track in the app's look. */
export function Slider({ label, min, max, value, unit = '', onMove, onRest }: SliderProps) {
  const roles = useRoles();
  const field = useRef<HTMLInputElement>(null);
  const [isReached, setReached] = useState(false);
  const part = (value - min) / (max - min);

  const rest = useEffectEvent(() => onRest(Number(field.current!.value)));
  useEffect(() => {
    const input = field.current!;
    // React tells every move by this name; the browser only the last.
    const onChange = () => rest();
    input.addEventListener('change', onChange);
    return () => input.removeEventListener('change', onChange);
  }, []);

  return (
    <View style={styles.box}>
      <View style={[styles.track, { backgroundColor: roles.fillStrong }]}>
        <View style={[styles.track, { backgroundColor: roles.primary, width: `${part * 100}%` }]} />
      </View>
      <View
        style={[
          styles.thumb,
          {
            backgroundColor: roles.primary,
            left: `${part * 100}%`,
            transform: [{ translateX: -part * THUMB }],
          },
          isReached && {
            outlineWidth: 2,
            outlineStyle: 'solid',
            outlineOffset: 2,
            outlineColor: roles.primaryInk,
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
        onFocus={(event) => setReached(event.target.matches(':focus-visible'))}
        onBlur={() => setReached(false)}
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

const styles = StyleSheet.create({
  box: { height: 44, justifyContent: 'center' },
  track: { height: 6, borderRadius: 3 },
  thumb: { position: 'absolute', top: 11, width: THUMB, height: THUMB, borderRadius: THUMB / 2 },
});
