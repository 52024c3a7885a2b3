import { useEffect } from 'react';
import Animated, { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated';
import { alpha, spring, useRoles } from '../theme';
import { useReducedMotion } from './useReducedMotion';

const SLIDE = spring({ tension: 80, friction: 12 });

/** The drawn part of a switch; the row around it is the control. */
export function Switch({ value }: { value: boolean }) {
  const roles = useRoles();
  const still = useReducedMotion();
  const at = useSharedValue(value ? 20 : 0);
  useEffect(() => {
    const to = value ? 20 : 0;
    at.set(still ? to : withSpring(to, SLIDE));
  }, [value]);
  const moved = useAnimatedStyle(() => ({ transform: [{ translateX: at.get() }] }));
  return (
    <Animated.View
      style={{
        width: 50,
        height: 30,
        borderRadius: 15,
        padding: 3,
        backgroundColor: value ? alpha(roles.primary, 0.5) : roles.fillStrong,
      }}
    >
      <Animated.View
        style={[
          { width: 24, height: 24, borderRadius: 12, backgroundColor: value ? roles.primary : roles.muted },
          moved,
        ]}
      />
    </Animated.View>
  );
}
