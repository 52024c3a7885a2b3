/*
 * Follows a downward drag by writing its distance to the shared value `dragged`, then decides on
 * release whether to call `onClose`.
 */
import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { GestureDetector, usePanGesture } from 'react-native-gesture-handler';
import { type SharedValue, withSpring } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { MOTION, spring } from '../../theme';

export interface DragToCloseAreaProps {
  isEnabled: boolean;
  /** Distance that the sheet has been dragged down; see `useLayerMotion`. */
  dragged: SharedValue<number>;
  onClose: () => void;
  style: StyleProp<ViewStyle>;
  children: ReactNode;
}

/**
 * The distance must be exceeded: a slow drag of exactly 120 springs back.
 */
const CLOSE_DISTANCE = 120;
/**
 * In points per second, so a quick flick closes the sheet even after a short drag.
 */
const CLOSE_VELOCITY = 900;
const RETURN_SPRING = spring(MOTION.bounce);

/** The top of a sheet. Dragging it down closes the sheet. */
export function DragToCloseArea({ isEnabled, dragged, onClose, style, children }: DragToCloseAreaProps) {
  // Waits for 8 points downwards and gives up beyond 20 points sideways.
  const pull = usePanGesture({
    enabled: isEnabled,
    activeOffsetY: 8,
    failOffsetX: [-20, 20],
    // Stops at zero, so dragging up by 30 leaves the sheet in place.
    onUpdate: (event) => dragged.set(Math.max(0, event.translationY)),
    onDeactivate: (event) => {
      // Gesture callbacks run on the UI thread, so `onClose` must be scheduled on the React Native
      // one.
      if (event.translationY > CLOSE_DISTANCE || event.velocityY > CLOSE_VELOCITY) scheduleOnRN(onClose);
      dragged.set(withSpring(0, RETURN_SPRING));
    },
  });
  return (
    <GestureDetector gesture={pull}>
      <View collapsable={false} style={style}>
        {children}
      </View>
    </GestureDetector>
  );
}
