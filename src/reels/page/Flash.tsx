import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon } from '../../ui/Icon';
import { animated } from '../../ui/motion/animated';
import { MotionView } from '../../ui/motion/MotionView';

const SHOWN_MS = 950;

const FLASH = animated({
  frames: { '0%': { opacity: 1 }, '64%': { opacity: 1 }, '100%': { opacity: 0 } },
  animationDuration: SHOWN_MS,
});

/** Says for a moment, large and in the middle, what a tap did. A new key says it anew. */
export function Flash({ icon }: { icon: string }) {
  const [isOver, setOver] = useState(false);
  useEffect(() => {
    const end = setTimeout(() => setOver(true), SHOWN_MS);
    return () => clearTimeout(end);
  }, []);
  if (isOver) return null;
  return (
    <MotionView aria-hidden style={[styles.middle, FLASH]}>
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
