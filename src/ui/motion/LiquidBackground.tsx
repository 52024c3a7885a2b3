import { useSyncExternalStore } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import { alpha, MOTION, useColors } from '../../theme';
import { gradient } from '../gradient';
import { layers } from '../overlay/layers';
import { useIsScrolling } from '../useIsScrolling';
import { useReducedMotion } from '../useReducedMotion';
import { animationStyle } from './animationStyle';
import { infiniteLoop, lowFrameRateEasing, SINE_IN, SINE_OUT } from './loop';
import { MotionView } from './MotionView';

type Point = [x: number, y: number];

const transformAt = ([x, y]: Point, scale = 1) => ({
  transform: [{ translateX: x }, { translateY: y }, { scale }],
});

/** Creates an animation between two points with an initial delay. The light grows halfway. */
function drift(from: Point, to: Point, period: number, delay: number) {
  const halfway: Point = [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2];
  const total = delay + 2 * period;
  const leave = lowFrameRateEasing(period / 2, SINE_IN);
  const easeOut = lowFrameRateEasing(period / 2, SINE_OUT);
  const at = (progress: number) => `${((delay + progress * period) / total) * 100}%`;
  return animationStyle({
    frames: {
      '0%': transformAt(from),
      [at(0)]: { ...transformAt(from), animationTimingFunction: leave },
      [at(0.5)]: { ...transformAt(halfway, 1.12), animationTimingFunction: easeOut },
      [at(1)]: { ...transformAt(to), animationTimingFunction: leave },
      [at(1.5)]: { ...transformAt(halfway, 1.12), animationTimingFunction: easeOut },
      '100%': transformAt(from),
    },
    animationDuration: total,
    ...infiniteLoop,
  });
}

type Light = {
  size: number;
  anchor: ViewStyle;
  strength: number;
  rest: Point;
  moving: ReturnType<typeof drift>;
};

const light = (
  size: number,
  anchor: ViewStyle,
  strength: number,
  from: Point,
  to: Point,
  period: number,
  delay: number,
): Light => ({ size, anchor, strength, rest: from, moving: drift(from, to, period, delay) });

// The durations are multiples of 0.1 s, so that browsers paint all lights in the same frame.
const LIGHTS = [
  light(460, { top: 0, left: 0 }, 0.55, [-120, -90], [-60, 30], MOTION.drift, 0),
  light(400, { bottom: 40, right: -40 }, 0.4, [80, 40], [10, -50], 1.3 * MOTION.drift, 1200),
  light(300, { top: '40%', left: '30%' }, 0.5, [-30, 60], [40, -20], 12_000, 600),
];

const isOverlayOpen = () => layers.get().some(({ leaving }) => !leaving);
const PAUSED_STYLE = { animationPlayState: 'paused' } as ViewStyle;

/** Soft lights drifting behind a screen's content. They pause under open sheets and while a list scrolls. */
export function LiquidBackground({ intensity = 1, secondary }: { intensity?: number; secondary?: string }) {
  const { primary } = useColors();
  const reducedMotion = useReducedMotion();
  const isUnderSheet = useSyncExternalStore(layers.watch, isOverlayOpen, isOverlayOpen);
  const isScrolling = useIsScrolling();
  const strength = Math.min(0.22 * intensity, 0.3);
  return (
    <View style={styles.layer} aria-hidden>
      {LIGHTS.map((lightSpec, index) => {
        const color = index === 0 ? primary : (secondary ?? primary);
        return (
          <MotionView
            key={lightSpec.size}
            style={[
              styles.light,
              lightSpec.anchor,
              { width: lightSpec.size, height: lightSpec.size },
              gradient(
                `radial-gradient(circle closest-side, ${alpha(color, lightSpec.strength * strength)} 0%, ${alpha(color, 0)} 70%)`,
              ),
              reducedMotion ? transformAt(lightSpec.rest) : lightSpec.moving,
              (isUnderSheet || isScrolling) && !reducedMotion && PAUSED_STYLE,
            ]}
          />
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    zIndex: 0,
    overflow: 'hidden',
    pointerEvents: 'none',
  },
  light: { position: 'absolute' },
});
