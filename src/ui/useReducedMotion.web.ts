import { useSyncExternalStore } from 'react';

const reducedMotionQuery = globalThis.matchMedia?.('(prefers-reduced-motion: reduce)');

const follow = (listener: () => void) => {
  reducedMotionQuery?.addEventListener('change', listener);
  return () => reducedMotionQuery?.removeEventListener('change', listener);
};
const current = () => reducedMotionQuery?.matches ?? false;

/** Returns the setting without subscribing, for animations that a touch triggers. */
export const isMotionReduced = current;

export const useReducedMotion = () => useSyncExternalStore(follow, current, current);
