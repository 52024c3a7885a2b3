import { useSyncExternalStore } from 'react';
import { AccessibilityInfo } from 'react-native';
import { useReducedMotion as useAtStart } from 'react-native-reanimated';

let changed: boolean | null = null;
let isSubscribed = false;
const listeners = new Set<() => void>();

/** Subscribes once, regardless of the number of components. */
function follow(reader: () => void) {
  if (!isSubscribed) {
    isSubscribed = true;
    AccessibilityInfo.addEventListener('reduceMotionChanged', (reduced) => {
      changed = reduced;
      for (const notify of listeners) notify();
    });
  }
  listeners.add(reader);
  return () => {
    listeners.delete(reader);
  };
}

const current = () => changed;

export function useReducedMotion() {
  const atStart = useAtStart();
  return useSyncExternalStore(follow, current, current) ?? atStart;
}
