import { type ComponentProps, useRef } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { MotionView } from '../motion/MotionView';

interface LongPressBackdropProps {
  /** How it comes and goes. */
  motion: ComponentProps<typeof MotionView>['style'];
  onClose: () => void;
}

/** The veil under what a long press opens: a tap on it closes that. */
export function LongPressBackdrop({ motion, onClose }: LongPressBackdropProps) {
  // The finger that is still to be lifted has asked for it: that is no tap beside it.
  const hasPressStarted = useRef(false);
  return (
    <MotionView style={[StyleSheet.absoluteFill, styles.veil, motion]}>
      <Pressable
        style={styles.fill}
        onPressIn={() => {
          hasPressStarted.current = true;
        }}
        onPress={() => hasPressStarted.current && onClose()}
        accessible={false}
        tabIndex={-1}
        aria-hidden
      />
    </MotionView>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  veil: { backgroundColor: 'rgba(0,0,0,0.35)' },
});
