/*
 * Draws a share as a coloured arc over a full circular track, with the children centred on top.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Circle } from 'react-native-svg';
import { useRoles } from '../theme';

const SIZE = 160;
const LINE = 15;
/**
 * Half the line lies outside the radius: 72.5 + 7.5 = 80, exactly half of `SIZE`, so the stroke
 * isn't cut off.
 */
const RADIUS = (SIZE - LINE) / 2;
/**
 * The circumference, about 455.5. A value of 0.25 draws a dash of about 113.9, and the gap of a
 * full round prevents a second dash.
 */
const ROUND = 2 * Math.PI * RADIUS;

interface RingProps {
  /** 0 to 1; above that it stays full. */
  value: number;
  color: string;
  /** The whole plot in a sentence. */
  label: string;
  /** The figure and its words. */
  children: ReactNode;
}

/** A part of a whole, from twelve o'clock. */
export function Ring({ value, color, label, children }: RingProps) {
  const roles = useRoles();
  // At 0 the arc is left out, since its round caps could still show as a dot.
  const part = Math.min(1, Math.max(0, value));
  const circle = { cx: SIZE / 2, cy: SIZE / 2, r: RADIUS, strokeWidth: LINE, fill: 'none' };
  return (
    <View role="img" aria-label={label} style={styles.ring}>
      <Svg width={SIZE} height={SIZE} style={styles.drawn}>
        <Circle {...circle} stroke={roles.fillStrong} />
        {part > 0 && (
          <Circle
            {...circle}
            stroke={color}
            strokeLinecap="round"
            strokeDasharray={`${part * ROUND} ${ROUND}`}
            transform={`rotate(-90 ${SIZE / 2} ${SIZE / 2})`}
          />
        )}
      </Svg>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  ring: { width: SIZE, height: SIZE, alignItems: 'center', justifyContent: 'center' },
  drawn: { position: 'absolute', top: 0, left: 0 },
});
