import { useSyncExternalStore } from 'react';

const asked = globalThis.matchMedia?.('(prefers-reduced-motion: reduce)');

const follow = (reader: () => void) => {
  asked?.addEventListener('change', reader);
  return () => asked?.removeEventListener('change', reader);
};
const current = () => asked?.matches ?? false;

/** For what moves only when it is touched: asked then, nobody follows it. */
export const isMotionReduced = current;

/** Whether the person asked for less motion; follows the setting while the app runs. */
export const useReducedMotion = () => useSyncExternalStore(follow, current, current);
