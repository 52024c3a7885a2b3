/*
 * Renders one reaction button that pops in, bobs while idle, grows when selected and tilts when
 * pressed. Three shared values drive the entry, selection and tilt, while the bobbing is a CSS
 * animation chosen by index. Each of the nested views carries its own transform, so the movements
 * add up instead of overwriting each other. A press starts the tilt and then reports the
 * reaction's key; the selected look waits for `isActive` to change.
 */
import { useEffect } from 'react';
import { StyleSheet } from 'react-native';
import Animated, {
  css,
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withSequence,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { alpha, spring, useColors } from '../../theme';
import { infiniteLoop, SINE_IN_OUT } from '../motion/loop';
import { PressableScale } from '../PressableScale';
import type { Reaction } from '../reactions';
import { Text } from '../Text';
import { useReducedMotion } from '../useReducedMotion';
import { themeForReaction } from './themeForReaction';

const ENTER_SPRING = spring({ tension: 140, friction: 9 });
const SELECT_SPRING = spring({ tension: 200, friction: 7 });
const TILT_BACK_SPRING = spring({ tension: 120, friction: 8 });

const BOB_LOW = { transform: [{ translateY: 0 }], animationTimingFunction: SINE_IN_OUT };
const BOB_HIGH = { transform: [{ translateY: -6 }], animationTimingFunction: SINE_IN_OUT };

/** Eight variants of the bobbing animation, so that neighbouring emojis don't move in sync. */
const BOB_ANIMATIONS = Array.from({ length: 8 }, (_, phase) => {
  // The delay is part of the keyframes, so it recurs in every cycle. Phase 0 lasts 2600 ms and
  // peaks at 50%. Phase 7 waits 630 ms, rises for 1860 ms and lasts 4350 ms in all, so it leaves
  // the low point at about 14.5% and peaks at about 57.2%. The different totals keep shifting the
  // emojis against each other.
  const startDelay = phase * 90;
  const halfDuration = 1300 + phase * 80;
  const total = startDelay + 2 * halfDuration;
  return {
    animationName: css.keyframes({
      '0%': BOB_LOW,
      [`${(startDelay / total) * 100}%`]: BOB_LOW,
      [`${((startDelay + halfDuration) / total) * 100}%`]: BOB_HIGH,
      '100%': BOB_LOW,
    }),
    animationDuration: total,
    ...infiniteLoop,
  };
});

export type ReactionOrbProps = {
  reaction: Reaction;
  /** Index in the bar. */
  index: number;
  isActive?: boolean;
  /** Number of reactions, shown next to the user's own. Hidden if unknown. */
  count?: number;
  onPress: (key: string) => void;
  /** False stops the bobbing animation. */
  idle?: boolean;
};

export function ReactionOrb({
  reaction,
  index,
  isActive = false,
  count,
  onPress,
  idle = true,
}: ReactionOrbProps) {
  const colors = useColors();
  const reducedMotion = useReducedMotion();
  const { ring } = themeForReaction(reaction.key);
  const entryScale = useSharedValue(0);
  const selectionScale = useSharedValue(1);
  const tilt = useSharedValue(0);

  useEffect(() => {
    // The orbs pop in one after another, 35 ms apart: index 7 starts after 245 ms. The cap at 16
    // limits the wait to 560 ms.
    entryScale.set(withDelay(Math.min(index, 16) * 35, withSpring(1, ENTER_SPRING)));
  }, []);
  useEffect(() => {
    // This also runs on mount, where an unselected orb springs from 1 to 1 and so doesn't move.
    selectionScale.set(withSpring(isActive ? 1.18 : 1, SELECT_SPRING));
  }, [isActive]);

  // Multiplying the two scales lets an orb be selected while it is still popping in. Opacity
  // follows the entry alone and is capped because the spring can pass 1.
  const scaleStyle = useAnimatedStyle(() => ({
    opacity: Math.min(entryScale.get(), 1),
    transform: [{ scale: entryScale.get() * selectionScale.get() }],
  }));
  // The perspective has to come before the rotation, or the tilt would look like a flat squeeze.
  const tiltStyle = useAnimatedStyle(() => ({
    transform: [{ perspective: 400 }, { rotateX: `${tilt.get()}deg` }],
  }));

  const press = () => {
    // Reduced motion skips only the tilt; the press is still reported below. A press during a
    // running tilt replaces it and continues from the current angle.
    if (!reducedMotion) {
      tilt.set(
        withSequence(
          withTiming(-55, { duration: 160, easing: Easing.out(Easing.quad) }),
          withSpring(0, TILT_BACK_SPRING),
        ),
      );
    }
    onPress(reaction.key);
  };

  return (
    <Animated.View style={[styles.place, scaleStyle]}>
      <Animated.View style={idle && !reducedMotion && BOB_ANIMATIONS[index % 8]}>
        <Animated.View style={tiltStyle}>
          <PressableScale
            accessibilityLabel={reaction.label}
            accessibilityState={{ selected: isActive }}
            aria-pressed={isActive}
            onPress={press}
            style={[
              styles.orb,
              isActive && {
                backgroundColor: alpha(ring, 0.15),
                borderColor: ring,
                boxShadow: `0px 0px 10px ${alpha(ring, 0.5)}`,
              },
            ]}
          >
            <Text aria-hidden style={styles.sign}>
              {reaction.emoji}
            </Text>
            {isActive && count !== undefined && (
              <Text variant="label" color={colors.softInk(ring)} style={styles.count}>
                {count}
              </Text>
            )}
          </PressableScale>
        </Animated.View>
      </Animated.View>
    </Animated.View>
  );
}

/**
 * The orbs share the row's width but keep at least 36 each. Eight of them with seven gaps of 2
 * need 302 before the bar's padding. The transparent border reserves its space, so selecting an
 * orb doesn't shift its content.
 */
const styles = StyleSheet.create({
  place: { flex: 1, minWidth: 36 },
  orb: {
    height: 44,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: 'transparent',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
  },
  sign: { fontSize: 20, lineHeight: 24 },
  count: { fontWeight: '800' },
});
