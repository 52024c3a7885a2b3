import { useLayoutEffect, useRef, useState } from 'react';
import { PanResponder, type PanResponderGestureState } from 'react-native';

interface PanOptions {
  /** Returns whether to handle this gesture. `target` is the element where it started. */
  shouldHandle: (move: PanResponderGestureState, target: unknown) => boolean;
  /** Prevents parent components from taking over the gesture. */
  isExclusive?: boolean;
  /** False ignores the mouse, so that text stays selectable. */
  mouse?: boolean;
  onMove?: (move: PanResponderGestureState) => void;
  onEnd?: (move: PanResponderGestureState) => void;
  /** Called when another component takes over the gesture. */
  onInterrupted?: () => void;
}

/** Returns handlers for a view that follows a drag gesture. */
export function usePan(pan: PanOptions) {
  const latest = useRef(pan);
  useLayoutEffect(() => {
    latest.current = pan;
  });
  const [responder] = useState(() =>
    PanResponder.create({
      onMoveShouldSetPanResponder: ({ nativeEvent }, move) => {
        const { type, target } = nativeEvent as { type?: string; target: unknown };
        return (
          (latest.current.mouse !== false || type !== 'mousemove') &&
          latest.current.shouldHandle(move, target)
        );
      },
      onPanResponderGrant: (_, move) => latest.current.onMove?.(move),
      onPanResponderMove: (_, move) => latest.current.onMove?.(move),
      onPanResponderRelease: (_, move) => latest.current.onEnd?.(move),
      onPanResponderTerminationRequest: () => !latest.current.isExclusive,
      onPanResponderTerminate: () => latest.current.onInterrupted?.(),
    }),
  );
  return responder.panHandlers;
}
