/*
 * Lets the browser lay the row out at its new place, then shifts it back by the distance moved and
 * releases it.
 */
import { useLayoutEffect, useRef } from 'react';
import { View, type ViewInstance, type ViewProps } from 'react-native';
import { useReducedMotion } from '../useReducedMotion';

const SLIDE_TIMING = { duration: 380, easing: 'ease-out' };

/** A row that slides to its new position when the order changes. */
export function SlidingRow(row: ViewProps) {
  const reducedMotion = useReducedMotion();
  const view = useRef<ViewInstance>(null);
  const previousTop = useRef<number>(undefined);
  // Runs before paint, so the new position doesn't flash. Moving from top 128 to 64 gives 64: the
  // row starts 64 pixels lower and slides up.
  useLayoutEffect(() => {
    const box = view.current as unknown as HTMLElement;
    const top = box.offsetTop;
    const distance = (previousTop.current ?? top) - top;
    previousTop.current = top;
    if (distance && !reducedMotion)
      box.animate([{ transform: `translateY(${distance}px)` }, { transform: 'translateY(0)' }], SLIDE_TIMING);
  });
  return <View {...row} ref={view} />;
}
