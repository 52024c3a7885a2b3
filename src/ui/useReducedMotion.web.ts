import { useSyncExternalStore } from 'react';

const reducedMotionQuery = globalThis.matchMedia?.('(prefers-reduced-motion: reduce)');

const follow = (reader: () => void) => {
  reducedMotionQuery?.addEventListener('change', reader);
  return () => reducedMotionQuery?.removeEventListener('change', reader);
};
const current = () => reducedMotionQuery?.matches ?? false;

/** For animations triggered by touch, which read the setting only at that moment. */
export const isMotionReduced = current;

export const useReducedMotion = () => useSyncExternalStore(follow, current, current);
