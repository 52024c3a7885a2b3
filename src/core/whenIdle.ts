/** Runs a task when the device is idle, at the latest after `timeoutMs`. */
export function runWhenIdle(task: () => void, timeoutMs: number) {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(task, { timeout: timeoutMs });
  else setTimeout(task, Math.min(timeoutMs, 1000));
}

const SCROLL_IDLE_MS = 1000;
let scrolledAt = 0;
const tasksAfterScroll: (() => void)[] = [];

/** Called by long lists while they scroll. */
export const markScroll = () => {
  scrolledAt = Date.now();
  for (const task of tasksAfterScroll.splice(0)) task();
};
/** Runs a task once the user has scrolled a long list, for data that is only needed further down. */
export const runAfterFirstScroll = (task: () => void) =>
  void (scrolledAt ? task() : tasksAfterScroll.push(task));
export const isScrolling = () => Date.now() - scrolledAt < SCROLL_IDLE_MS;
