/** Does something once the device has nothing better to do, and at the latest after `patience`. */
export function runWhenIdle(task: () => void, timeoutMs: number) {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(task, { timeout: timeoutMs });
  else setTimeout(task, Math.min(timeoutMs, 1000));
}

const SCROLL_IDLE_MS = 1000;
let scrolledAt = 0;

/** A long list says that it moves. */
export const markScroll = () => {
  scrolledAt = Date.now();
};
export const isScrolling = () => Date.now() - scrolledAt < SCROLL_IDLE_MS;
