import { type ComponentProps, useRef } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { MotionView } from '../motion/MotionView';

interface LongPressBackdropProps {
  /** Animated style of the backdrop. */
  motion: ComponentProps<typeof MotionView>['style'];
  onClose: () => void;
}

/** The backdrop of a menu opened by a long press. A tap closes the menu. */
export function LongPressBackdrop({ motion, onClose }: LongPressBackdropProps) {
  // Ignore the release of the long press that opened this menu.
  const hasPressStarted = useRef(false);
  return (
    <MotionView style={[StyleSheet.absoluteFill, styles.backdrop, motion]}>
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
  backdrop: { backgroundColor: 'rgba(0,0,0,0.35)' },
});
