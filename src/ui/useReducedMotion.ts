import { useSyncExternalStore } from 'react';
import { AccessibilityInfo } from 'react-native';
import { useReducedMotion as useAtStart } from 'react-native-reanimated';

let changed: boolean | null = null;
let following = false;
const readers = new Set<() => void>();

/** One listener for the app run, however many components ask. */
function follow(reader: () => void) {
  if (!following) {
    following = true;
    AccessibilityInfo.addEventListener('reduceMotionChanged', (reduced) => {
      changed = reduced;
      for (const told of readers) told();
    });
  }
  readers.add(reader);
  return () => {
    readers.delete(reader);
  };
}

const current = () => changed;

/** Whether the person asked for less motion; follows the setting while the app runs. */
export function useReducedMotion() {
  const atStart = useAtStart();
  return useSyncExternalStore(follow, current, current) ?? atStart;
}
