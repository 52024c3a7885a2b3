import { useEffect, useEffectEvent } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, {
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { DURATION, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { announce } from '../../ui/toast/announce';
import { useReducedMotion } from '../../ui/useReducedMotion';
import type { BadgeInfo } from './badgeCatalogue';

const ENTER_MS = 450;
const VISIBLE_MS = 4000;
const EXIT_MS = 400;
/** Vertical positions of the toast, relative to the top of its parent. */
const ENTER_FROM_Y = -100;
const VISIBLE_Y = 20;
const EXIT_TO_Y = -120;

/** Announces a new badge and disappears automatically. */
export function BadgeToast({ badge, onEnd }: { badge: BadgeInfo; onEnd: () => void }) {
  const colors = useColors();
  const reducedMotion = useReducedMotion();
  const opacity = useSharedValue(0);
  const offset = useSharedValue(reducedMotion ? VISIBLE_Y : ENTER_FROM_Y);
  const end = useEffectEvent(onEnd);

  useEffect(() => announce(`New achievement unlocked: ${badge.name}`), [badge.name]);
  useEffect(() => {
    const fade = (to: number) =>
      opacity.set(withTiming(to, { duration: DURATION.base, reduceMotion: ReduceMotion.Never }));
    fade(1);
    if (!reducedMotion)
      offset.set(withTiming(VISIBLE_Y, { duration: ENTER_MS, easing: Easing.out(Easing.back(1.2)) }));
    const leave = setTimeout(() => {
      fade(0);
      if (!reducedMotion) offset.set(withTiming(EXIT_TO_Y, { duration: EXIT_MS }));
    }, ENTER_MS + VISIBLE_MS);
    const endTimer = setTimeout(() => end(), ENTER_MS + VISIBLE_MS + EXIT_MS);
    return () => {
      clearTimeout(leave);
      clearTimeout(endTimer);
    };
  }, []);

  const animatedStyle = useAnimatedStyle(() => ({
    opacity: opacity.get(),
    transform: [{ translateY: offset.get() }],
  }));
  return (
    <Animated.View
      role="status"
      accessibilityLiveRegion="polite"
      style={[
        styles.toast,
        {
          backgroundColor: colors.surface,
          borderColor: colors.tintLine,
          boxShadow: `0px 8px 20px rgba(0,0,0,${colors.dark ? 0.45 : 0.2})`,
        },
        animatedStyle,
      ]}
    >
      <View style={[styles.disc, { backgroundColor: colors.tint }]}>
        <Icon name={badge.icon} material size={26} color="primaryInk" />
      </View>
      <View style={styles.words}>
        <Text variant="over" color="primaryInk">
          NEW ACHIEVEMENT UNLOCKED!
        </Text>
        <Text variant="row" numberOfLines={1}>
          {badge.name}
        </Text>
        <Text variant="caption" numberOfLines={2}>
          {badge.description}
        </Text>
      </View>
      <View style={styles.sparks}>
        <GlitterBurst trigger={badge.id} />
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  toast: {
    position: 'absolute',
    zIndex: 1,
    top: 0,
    left: 0,
    right: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    padding: SPACING.md,
    borderRadius: RADIUS.glass,
    borderWidth: 1,
    pointerEvents: 'none',
  },
  disc: { width: 48, height: 48, borderRadius: 24, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0, gap: 2 },
  sparks: { position: 'absolute', left: SPACING.md, width: 48, top: 0, bottom: 0 },
});
