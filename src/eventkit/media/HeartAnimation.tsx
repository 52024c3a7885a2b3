import { useEffect, useEffectEvent } from 'react';
import { StyleSheet } from 'react-native';
import { SIGNAL_COLORS } from '../../theme';
import { Icon } from '../../ui/Icon';
import { animationStyle } from '../../ui/motion/animationStyle';
import { MotionView } from '../../ui/motion/MotionView';

const ANIMATION_MS = 650;

const BURST_ANIMATION = animationStyle({
  frames: {
    '0%': { opacity: 1, transform: [{ scale: 0 }] },
    '22%': { transform: [{ scale: 1.25 }] },
    '36%': { transform: [{ scale: 0.92 }] },
    '50%': { transform: [{ scale: 1 }] },
    '62%': { opacity: 1, transform: [{ scale: 1 }] },
    '100%': { opacity: 0, transform: [{ scale: 1 }] },
  },
  animationDuration: ANIMATION_MS,
  animationTimingFunction: 'ease-out',
});

export interface HeartAnimationProps {
  size?: number;
  onComplete: () => void;
}

export default function HeartAnimation({ size = 64, onComplete }: HeartAnimationProps) {
  const done = useEffectEvent(onComplete);
  useEffect(() => {
    const end = setTimeout(() => done(), ANIMATION_MS);
    return () => clearTimeout(end);
  }, []);
  return (
    <MotionView style={[styles.layer, BURST_ANIMATION]} aria-hidden>
      <Icon material name="heart" size={size} color={SIGNAL_COLORS.danger} />
    </MotionView>
  );
}

const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    inset: 0,
    zIndex: 5,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
});
