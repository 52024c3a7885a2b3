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
import { alpha, spring, useRoles } from '../../theme';
import { endless, SINE_IN_OUT } from '../motion/loop';
import { PressableScale } from '../PressableScale';
import type { Reaction } from '../reactions';
import { Text } from '../Text';
import { useReducedMotion } from '../useReducedMotion';
import { themeForReaction } from './themeForReaction';

const ENTER = spring({ tension: 140, friction: 9 });
const SWELL = spring({ tension: 200, friction: 7 });
const TURN_BACK = spring({ tension: 120, friction: 8 });

const low = { transform: [{ translateY: 0 }], animationTimingFunction: SINE_IN_OUT };
const high = { transform: [{ translateY: -6 }], animationTimingFunction: SINE_IN_OUT };

/** Eight ways to bob, so that neighbours never move together. */
const BOBS = Array.from({ length: 8 }, (_, phase) => {
  const wait = phase * 90;
  const half = 1300 + phase * 80;
  const total = wait + 2 * half;
  return {
    animationName: css.keyframes({
      '0%': low,
      [`${(wait / total) * 100}%`]: low,
      [`${((wait + half) / total) * 100}%`]: high,
      '100%': low,
    }),
    animationDuration: total,
    ...endless,
  };
});

export type ReactionOrbProps = {
  reaction: Reaction;
  /** Its place in the bar. */
  index: number;
  isActive?: boolean;
  /** Shown beside the viewer's own reaction; nothing where the numbers aren't known. */
  count?: number;
  onPress: (key: string) => void;
  /** False keeps it from bobbing. */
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
  const roles = useRoles();
  const still = useReducedMotion();
  const { ring } = themeForReaction(reaction.key);
  const entered = useSharedValue(0);
  const size = useSharedValue(1);
  const turn = useSharedValue(0);

  useEffect(() => {
    entered.set(withDelay(Math.min(index, 16) * 35, withSpring(1, ENTER)));
  }, []);
  useEffect(() => {
    size.set(withSpring(isActive ? 1.18 : 1, SWELL));
  }, [isActive]);

  const grown = useAnimatedStyle(() => ({
    opacity: Math.min(entered.get(), 1),
    transform: [{ scale: entered.get() * size.get() }],
  }));
  const turned = useAnimatedStyle(() => ({
    transform: [{ perspective: 400 }, { rotateX: `${turn.get()}deg` }],
  }));

  const press = () => {
    if (!still) {
      turn.set(
        withSequence(
          withTiming(-55, { duration: 160, easing: Easing.out(Easing.quad) }),
          withSpring(0, TURN_BACK),
        ),
      );
    }
    onPress(reaction.key);
  };

  return (
    <Animated.View style={[styles.place, grown]}>
      <Animated.View style={idle && !still && BOBS[index % 8]}>
        <Animated.View style={turned}>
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
              <Text variant="label" color={roles.softInk(ring)} style={styles.count}>
                {count}
              </Text>
            )}
          </PressableScale>
        </Animated.View>
      </Animated.View>
    </Animated.View>
  );
}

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
