import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon } from '../../ui/Icon';
import { animationStyle } from '../../ui/motion/animationStyle';
import { MotionView } from '../../ui/motion/MotionView';

const VISIBLE_MS = 950;

const FADE_ANIMATION = animationStyle({
  frames: { '0%': { opacity: 1 }, '64%': { opacity: 1 }, '100%': { opacity: 0 } },
  animationDuration: VISIBLE_MS,
});

/** Briefly shows an icon in the centre after a tap. Change its key to show it again. */
export function TapFeedback({ icon }: { icon: string }) {
  const [isOver, setOver] = useState(false);
  useEffect(() => {
    const end = setTimeout(() => setOver(true), VISIBLE_MS);
    return () => clearTimeout(end);
  }, []);
  if (isOver) return null;
  return (
    <MotionView aria-hidden style={[styles.middle, FADE_ANIMATION]}>
      <View style={styles.disc}>
        <Icon name={icon} size={38} color="#ffffff" />
      </View>
    </MotionView>
  );
}

const styles = StyleSheet.create({
  middle: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  disc: {
    width: 84,
    height: 84,
    borderRadius: 42,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(0,0,0,0.5)',
  },
});
