import { StyleSheet, View } from 'react-native';
import Animated, { css } from 'react-native-reanimated';
import { alpha, useColors } from '../theme';
import { Icon } from '../ui/Icon';
import { alternatingLoop } from '../ui/motion/loop';
import { useReducedMotion } from '../ui/useReducedMotion';
import { FALLBACK_VISUAL, TUTORIAL_VISUALS } from './tutorialVisuals';

const VISUAL_SIZE = 220;
const SATELLITE_SIZE = 34;
const SATELLITE_DISTANCE = 90;

const pulseStyle = {
  animationName: css.keyframes({ from: { transform: [{ scale: 1 }] }, to: { transform: [{ scale: 1.12 }] } }),
  animationDuration: 1200,
  ...alternatingLoop,
};

/** Returns the position on a circle, clockwise from the top. */
function satellitePositionOf(index: number, count: number) {
  const angle = (index / count) * 2 * Math.PI - Math.PI / 2;
  const at = (unitOffset: number) => VISUAL_SIZE / 2 + SATELLITE_DISTANCE * unitOffset - SATELLITE_SIZE / 2;
  return { left: at(Math.cos(angle)), top: at(Math.sin(angle)) };
}

/** Uses the Material icon set for "fire", which is missing in the default one. */
const VisualIcon = ({ name, size, color }: { name: string; size: number; color: string }) => (
  <Icon name={name} material={name === 'fire'} size={size} color={color} />
);

export function StepVisual({
  visualKey,
  color,
  small = false,
}: {
  visualKey?: string;
  color: string;
  /** Leaves more room for the text in low windows. */
  small?: boolean;
}) {
  const colors = useColors();
  const reducedMotion = useReducedMotion();
  const isKnownKey = Object.hasOwn(TUTORIAL_VISUALS, visualKey ?? '');
  const [main, ...satellites] = isKnownKey ? TUTORIAL_VISUALS[visualKey!] : FALLBACK_VISUAL;
  return (
    <View
      style={[styles.box, small && styles.small]}
      aria-hidden
      importantForAccessibility="no-hide-descendants"
    >
      <Animated.View
        style={[styles.ring, { borderColor: alpha(color, 0.16) }, !reducedMotion && pulseStyle]}
      />
      <View style={[styles.ring, styles.inner, { borderColor: alpha(color, 0.24) }]} />
      <View style={[styles.disc, { backgroundColor: colors.soft(color), borderColor: alpha(color, 0.5) }]}>
        <VisualIcon name={main} size={52} color={colors.softInk(color)} />
      </View>
      {satellites.map((name, index) => (
        <View
          key={name}
          style={[
            styles.satellite,
            satellitePositionOf(index, satellites.length),
            { backgroundColor: colors.surface, borderColor: alpha(color, 0.3) },
          ]}
        >
          <VisualIcon name={name} size={16} color={colors.ink(color)} />
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { width: VISUAL_SIZE, height: VISUAL_SIZE, alignSelf: 'center' },
  // Negative margin, because `scale` doesn't change the layout size.
  small: { transform: [{ scale: 0.64 }], marginVertical: -VISUAL_SIZE * 0.18 },
  ring: { position: 'absolute', top: 5, left: 5, width: 210, height: 210, borderRadius: 105, borderWidth: 1 },
  inner: { top: 30, left: 30, width: 160, height: 160, borderRadius: 80 },
  disc: {
    position: 'absolute',
    top: 60,
    left: 60,
    width: 100,
    height: 100,
    borderRadius: 50,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  satellite: {
    position: 'absolute',
    width: SATELLITE_SIZE,
    height: SATELLITE_SIZE,
    borderRadius: 10,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
