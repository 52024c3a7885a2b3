/*
 * Animates a row from its previous offset to its current one, by measuring after each render and
 * playing a transform that ends at zero.
 */
import { useLayoutEffect, useRef } from 'react';
import { View, type ViewInstance, type ViewProps } from 'react-native';
import { useReducedMotion } from '../useReducedMotion';

const SLIDE = { duration: 380, easing: 'ease-out' };

/** A row that slides to wherever it stands anew. */
export function Sliding(row: ViewProps) {
  const still = useReducedMotion();
  const view = useRef<ViewInstance>(null);
  const before = useRef<number>(undefined);
  // Has no dependency list, since a reorder may change none of this row's props. The first run
  // yields 0 and doesn't animate.
  useLayoutEffect(() => {
    const box = view.current as unknown as HTMLElement;
    const top = box.offsetTop;
    const moved = (before.current ?? top) - top;
    before.current = top;
    if (moved && !still)
      box.animate([{ transform: `translateY(${moved}px)` }, { transform: 'translateY(0)' }], SLIDE);
  });
  return <View {...row} ref={view} />;
}
