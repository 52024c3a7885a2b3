// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useColors } from '../theme';
import { animationStyle } from './motion/animationStyle';
import { alternatingLoop, lowFrameRateEasing } from './motion/loop';
import { MotionView } from './motion/MotionView';
import { useReducedMotion } from './useReducedMotion';

const GLOW_MS = 2400;
/**
 * Built once at module level, since it depends on neither size nor theme. It fades only the glow
 * layer, not the logo in front.
 */
const GLOW = animationStyle({
  frames: { from: { opacity: 0.35 }, to: { opacity: 0.95 } },
  animationDuration: GLOW_MS,
  ...alternatingLoop,
  animationTimingFunction: lowFrameRateEasing(GLOW_MS),
});

export type BrandLogoProps = { size?: number; showGlow?: boolean; style?: StyleProp<ViewStyle> };

/** The app's logo in the theme's colour: a crown above two legs and a crossbar. */
export function BrandLogo({ size: s = 42, showGlow = false, style }: BrandLogoProps) {
  // Two hex digits are appended to `c` below as opacity: CC is 80%, 80 about 50% and 0A about 4%.
  // The primary colour must therefore be a six-digit hex value; `rgb()` or a short hex value would
  // give an invalid colour.
  const { primary: c, background } = useColors();
  // With reduced motion, the larger glow still shows, but stays at its fixed opacity of 0.55.
  const reducedMotion = useReducedMotion();
  // Most measures are fractions of the size, so the drawing scales as a whole. At 42, the corner
  // radius is 9.24.
  const corner = 0.22 * s;
  // One bar of the crown. At 42 it is 1.68 wide with 1.26 on both sides, which leaves 2.52 between
  // neighbours.
  const bar = { width: 0.04 * s, marginHorizontal: 0.03 * s, borderRadius: 2, backgroundColor: c };
  // The legs have no height of their own: `top` and `bottom` stretch them over the box that holds
  // them.
  const leg = {
    position: 'absolute',
    top: 0,
    bottom: 0,
    width: 0.07 * s,
    borderRadius: 3,
    backgroundColor: `${c}CC`,
  } as const;
  // The glow lies in a layer of its own behind the face, so its opacity can change without fading
  // the logo. Absolute children of the face are placed from inside its border of 1.5, which is why
  // the box of the legs subtracts 1.5 from `left`. At 42, it starts 9.45 from the outer edge and
  // is 23.1 wide, which leaves 9.45 at the right as well.
  return (
    <View role="img" aria-label="Dav Orozo logo" style={[{ width: s, height: s }, style]}>
      <MotionView
        style={[
          {
            position: 'absolute',
            inset: 0,
            borderRadius: corner,
            backgroundColor: background,
            boxShadow: `0 0 ${showGlow ? 22 : 10}px ${c}`,
            opacity: 0.55,
          },
          showGlow && !reducedMotion && GLOW,
        ]}
      />
      <View
        style={{
          width: s,
          height: s,
          borderRadius: corner,
          borderWidth: 1.5,
          borderColor: `${c}80`,
          backgroundColor: background,
          overflow: 'hidden',
        }}
      >
        <View style={{ position: 'absolute', inset: 0, backgroundColor: `${c}0A` }} />
        <View
          style={{
            position: 'absolute',
            top: 0.05 * s,
            left: 0,
            right: 0,
            flexDirection: 'row',
            justifyContent: 'center',
            alignItems: 'flex-end',
          }}
        >
          {[0.13, 0.18, 0.13].map((height, index) => (
            <View key={index} style={[bar, { height: height * s }]} />
          ))}
        </View>
        <View
          style={{
            position: 'absolute',
            top: 0.28 * s,
            left: 0.225 * s - 1.5,
            width: 0.55 * s,
            height: 0.52 * s,
          }}
        >
          <View style={[leg, { left: 0 }]} />
          <View style={[leg, { right: 0 }]} />
          <View
            style={{
              position: 'absolute',
              top: '42%',
              left: 0,
              right: 0,
              height: 0.06 * s,
              borderRadius: 3,
              backgroundColor: c,
              opacity: 0.95,
              transform: [{ rotate: '-8deg' }],
            }}
          />
        </View>
      </View>
    </View>
  );
}
