import { useSyncExternalStore } from 'react';

const reducedMotionQuery = globalThis.matchMedia?.('(prefers-reduced-motion: reduce)');

const follow = (reader: () => void) => {
  reducedMotionQuery?.addEventListener('change', reader);
  return () => reducedMotionQuery?.removeEventListener('change', reader);
};
const current = () => reducedMotionQuery?.matches ?? false;

/** For what moves only when it is touched: asked then, nobody follows it. */
export const isMotionReduced = current;

/** Whether the person asked for less motion; follows the setting while the app runs. */
export const useReducedMotion = () => useSyncExternalStore(follow, current, current);
