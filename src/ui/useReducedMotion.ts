/*
 * Prefers the latest change event to the value Reanimated read at startup.
 */
import { useSyncExternalStore } from 'react';
import { AccessibilityInfo } from 'react-native';
import { useReducedMotion as useAtStart } from 'react-native-reanimated';

/**
 * Null until the first change. After that even `false` wins, because `??` falls through only on
 * null or undefined.
 */
let changed: boolean | null = null;
let isSubscribed = false;
const listeners = new Set<() => void>();

/** Adds a listener. All listeners share one native subscription. */
function follow(listener: () => void) {
  if (!isSubscribed) {
    // Never reset, so `changed` stays current while no component listens.
    isSubscribed = true;
    AccessibilityInfo.addEventListener('reduceMotionChanged', (reduced) => {
      changed = reduced;
      for (const notify of listeners) notify();
    });
  }
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

const current = () => changed;

export function useReducedMotion() {
  const atStart = useAtStart();
  return useSyncExternalStore(follow, current, current) ?? atStart;
}
