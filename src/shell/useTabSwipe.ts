import { useRef } from 'react';
import { scrollsHorizontally } from '../device/scrollsHorizontally';
import { usePan } from '../ui/usePan';
import { VISIBLE_TABS } from './tabs';
import type { Navigation } from './useNavigation';

const MIN_SWIPE_DISTANCE = 36;

/** Returns whether a drag changes the tab instead of scrolling the content. */
export const isTabSwipe = ({ dx, dy }: { dx: number; dy: number }) =>
  Math.abs(dx) > MIN_SWIPE_DISTANCE && Math.abs(dx) > 2.2 * Math.abs(dy);

/** Returns -1 for the previous tab, 1 for the next, 0 for none. */
export function swipeDirection({ dx, dy, vx }: { dx: number; dy: number; vx: number }) {
  if (Math.abs(dx) < Math.abs(dy) || (Math.abs(dx) < 55 && Math.abs(vx) < 0.3)) return 0;
  return dx > 0 ? -1 : 1;
}

/** Changes the tab after a horizontal swipe on the content. */
export function useTabSwipe({ tab, change }: Pick<Navigation, 'tab' | 'change'>) {
  const excessDistance = useRef(0);
  return usePan({
    mouse: false,
    shouldHandle(move, began) {
      // A busy device may report a whole swipe at once, and later distances are measured from there. Keep the
      // part above the threshold.
      excessDistance.current = move.dx - Math.sign(move.dx) * MIN_SWIPE_DISTANCE;
      return tab !== 'reels' && isTabSwipe(move) && !scrollsHorizontally(began, move.dx);
    },
    onEnd(move) {
      const step = swipeDirection({ ...move, dx: move.dx + excessDistance.current });
      const at = VISIBLE_TABS.findIndex(({ key }) => key === tab);
      const next = at < 0 || !step ? undefined : VISIBLE_TABS[at + step];
      if (next) change(next.key);
    },
  });
}
