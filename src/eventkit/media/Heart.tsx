import { useEffect, useEffectEvent } from 'react';
import { StyleSheet } from 'react-native';
import { SIGNAL } from '../../theme';
import { Icon } from '../../ui/Icon';
import { animated } from '../../ui/motion/animated';
import { MotionView } from '../../ui/motion/MotionView';

const SHOWN_MS = 650;

const BURST = animated({
  frames: {
    '0%': { opacity: 1, transform: [{ scale: 0 }] },
    '22%': { transform: [{ scale: 1.25 }] },
    '36%': { transform: [{ scale: 0.92 }] },
    '50%': { transform: [{ scale: 1 }] },
    '62%': { opacity: 1, transform: [{ scale: 1 }] },
    '100%': { opacity: 0, transform: [{ scale: 1 }] },
  },
  animationDuration: SHOWN_MS,
  animationTimingFunction: 'ease-out',
});

export interface HeartProps {
  size?: number;
  onComplete: () => void;
}

export default function Heart({ size = 64, onComplete }: HeartProps) {
  const done = useEffectEvent(onComplete);
  useEffect(() => {
    const end = setTimeout(() => done(), SHOWN_MS);
    return () => clearTimeout(end);
  }, []);
  return (
    <MotionView style={[styles.layer, BURST]} aria-hidden>
      <Icon material name="heart" size={size} color={SIGNAL.danger} />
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
