import { useEffect, useEffectEvent, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, {
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { alpha, COLUMN, DURATION, MOTION, RADIUS, SIGNAL, spring, useRoles } from '../../theme';
import { Icon } from '../Icon';
import { PressableScale } from '../PressableScale';
import { Text } from '../Text';
import { useReducedMotion } from '../useReducedMotion';
import { announce } from './announce';
import type { ToastRecord, ToastType } from './queue';

const TYPES: Record<ToastType, { icon: string; color: string }> = {
  success: { icon: 'check-circle', color: SIGNAL.success },
  error: { icon: 'alert-triangle', color: SIGNAL.danger },
  info: { icon: 'info', color: SIGNAL.info },
  vibe: { icon: 'zap', color: SIGNAL.vibe },
  warning: { icon: 'alert-circle', color: SIGNAL.warning },
};

const AWAY = -80;
const LEAVE_MS = 250;
const DROP = spring({ tension: 80, friction: 10 });
const BACK = spring(MOTION.spring);
const always = { reduceMotion: ReduceMotion.Never };

export function Toast({ message, type, duration, onDone }: ToastRecord & { onDone: () => void }) {
  const roles = useRoles();
  const still = useReducedMotion();
  const { icon, color } = Object.hasOwn(TYPES, type) ? TYPES[type as ToastType] : TYPES.info;
  const seen = useSharedValue(0);
  const x = useSharedValue(0);
  const y = useSharedValue(still ? 0 : AWAY);
  const timers = useRef<ReturnType<typeof setTimeout>[]>([]);
  const done = useEffectEvent(onDone);

  const leave = () => {
    if (timers.current.length > 1) return;
    clearTimeout(timers.current[0]);
    seen.set(withTiming(0, { duration: LEAVE_MS, ...always }));
    if (!still) y.set(withTiming(AWAY, { duration: LEAVE_MS }));
    timers.current[1] = setTimeout(() => done(), LEAVE_MS);
  };

  useEffect(() => {
    seen.set(withTiming(1, { duration: DURATION.base, ...always }));
    if (!still) y.set(withSpring(0, DROP));
    timers.current = [setTimeout(leave, duration)];
    announce(message);
    return () => timers.current.forEach(clearTimeout);
  }, []);

  const swipe = Gesture.Pan()
    .activeOffsetY([-5, 5])
    .activeOffsetX([-8, 8])
    .onUpdate((event) => {
      if (event.translationY < 0) y.set(event.translationY);
      else x.set(event.translationX);
    })
    .onEnd((event) => {
      if (event.translationY < -30 || Math.abs(event.translationX) > 80) scheduleOnRN(leave);
      else {
        x.set(withSpring(0, BACK));
        y.set(withSpring(0, BACK));
      }
    });

  const moved = useAnimatedStyle(() => ({
    opacity: seen.get(),
    transform: [{ translateX: x.get() }, { translateY: y.get() }],
  }));

  const urgent = type === 'error' || type === 'warning';
  return (
    <GestureDetector gesture={swipe}>
      <Animated.View
        style={[
          styles.toast,
          { backgroundColor: roles.surface, borderLeftColor: color, shadowOpacity: roles.dark ? 0.45 : 0.2 },
          moved,
        ]}
      >
        <View style={[styles.disc, { backgroundColor: alpha(color, 0.12) }]}>
          <Icon name={icon} size={16} color={roles.softInk(color)} />
        </View>
        <Text
          role={urgent ? 'alert' : 'status'}
          accessibilityLiveRegion={urgent ? 'assertive' : 'polite'}
          variant="caption"
          color="text"
          numberOfLines={2}
          style={styles.message}
        >
          {message}
        </Text>
        <PressableScale
          accessibilityLabel="Dismiss"
          haptic=""
          onPress={leave}
          hitSlop={10}
          style={styles.close}
        >
          <Icon name="x" size={15} color="muted" />
        </PressableScale>
      </Animated.View>
    </GestureDetector>
  );
}

const styles = StyleSheet.create({
  toast: {
    width: '100%',
    maxWidth: COLUMN.sheet,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 13,
    borderLeftWidth: 3,
    borderRadius: RADIUS.input,
    shadowColor: '#000',
    shadowOffset: { width: 0, height: 8 },
    shadowRadius: 20,
    elevation: 12,
  },
  disc: { width: 30, height: 30, borderRadius: 15, alignItems: 'center', justifyContent: 'center' },
  message: { flex: 1, fontWeight: '600' },
  close: { width: 24, height: 24, alignItems: 'center', justifyContent: 'center' },
});
