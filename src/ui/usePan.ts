import { useLayoutEffect, useRef, useState } from 'react';
import { PanResponder, type PanResponderGestureState } from 'react-native';

interface PanOptions {
  /** Whether this movement is ours: everything else stays with the content, which it began on. */
  shouldHandle: (move: PanResponderGestureState, began: unknown) => boolean;
  /** What it stands in would claim the same movement, and doesn't get it any more. */
  isExclusive?: boolean;
  /** False leaves a mouse to what it does in a browser: selecting text. */
  mouse?: boolean;
  onMove?: (move: PanResponderGestureState) => void;
  onEnd?: (move: PanResponderGestureState) => void;
  /** Something else took the finger over. */
  onInterrupted?: () => void;
}

/** Handlers for a view that follows a finger. */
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
