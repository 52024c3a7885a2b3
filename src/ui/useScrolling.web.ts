/*
 * Turns the stream of scroll events into two signals, start and rest, for all subscribed
 * components.
 */
import { useSyncExternalStore } from 'react';

const REST_MS = 160;

const listeners = new Set<() => void>();
let rest: ReturnType<typeof setTimeout> | undefined;

function tell() {
  for (const listener of listeners) listener();
}

function onScroll() {
  // No pending timer means a new burst: events at 0, 100 and 200 ms notify once at 0 and once at
  // 360.
  const isNew = rest === undefined;
  clearTimeout(rest);
  rest = setTimeout(() => {
    rest = undefined;
    tell();
  }, REST_MS);
  if (isNew) tell();
}

function watch(listener: () => void) {
  if (!listeners.size) document.addEventListener('scroll', onScroll, { capture: true, passive: true });
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
    // Only the last listener to leave detaches the handler. `capture` must match the registration,
    // or nothing is removed.
    if (!listeners.size) document.removeEventListener('scroll', onScroll, { capture: true });
  };
}

/** Whether something scrolls now: what moves besides costs a browser every other frame. */
export const useScrolling = () => useSyncExternalStore(watch, () => rest !== undefined);
