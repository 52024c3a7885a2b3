import { useSyncExternalStore } from 'react';
import { AppState } from 'react-native';
import { localDay } from '../time/time';

const MINUTE_MS = 60_000;
const minuteOf = (time: number) => Math.floor(time / MINUTE_MS);

const listeners = new Set<() => void>();
let now = new Date();
let timer: ReturnType<typeof setTimeout>;
let appState: ReturnType<typeof AppState.addEventListener>;

/** Returns the same object for a whole minute, so that nothing re-renders in between. */
function getNow() {
  const time = Date.now();
  if (minuteOf(Number(now)) !== minuteOf(time)) now = new Date(time);
  return now;
}

function tick() {
  clearTimeout(timer);
  for (const notify of listeners) notify();
  timer = setTimeout(tick, MINUTE_MS - (Date.now() % MINUTE_MS));
}

/** Subscribes to the app's shared clock, which runs only while it has listeners. */
function subscribe(listener: () => void) {
  listeners.add(listener);
  if (listeners.size === 1) {
    tick();
    // Android: timers stop while the phone sleeps.
    appState = AppState.addEventListener('change', (state) => state === 'active' && tick());
  }
  // React doesn't compare the value by itself when <Activity> shows a hidden tree again.
  else listener();
  return () => {
    listeners.delete(listener);
    if (listeners.size) return;
    clearTimeout(timer);
    appState.remove();
  };
}

/**
 * Returns a value derived from the current time: `useNow((now) => isOver(event, now))`. Re-renders only when
 * it changes, so it has to be a primitive value.
 */
export function useNow<T extends string | number | boolean | null>(select: (now: Date) => T): T {
  const get = () => select(getNow());
  return useSyncExternalStore(subscribe, get, get);
}

/** Returns the calendar day, "YYYY-MM-DD"; re-renders at midnight. */
export const useToday = () => useNow(localDay);

/** Returns the time; re-renders once a minute. */
export const useMinute = () => useSyncExternalStore(subscribe, getNow, getNow);
