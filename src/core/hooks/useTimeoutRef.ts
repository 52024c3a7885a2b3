import { useInsertionEffect, useRef } from 'react';

/** For a timer that what somebody does starts. It ends with its component, and runs on while the app lock hides that. */
export function useTimeoutRef() {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useInsertionEffect(() => () => clearTimeout(timer.current), []);
  return timer;
}
