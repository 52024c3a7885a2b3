/** Does something once the device has nothing better to do, and at the latest after `patience`. */
export function whenIdle(act: () => void, patience: number) {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(act, { timeout: patience });
  else setTimeout(act, Math.min(patience, 1000));
}

const SETTLES_MS = 1000;
let scrolledAt = 0;

/** A long list says that it moves. */
export const noteScroll = () => {
  scrolledAt = Date.now();
};
export const isScrolling = () => Date.now() - scrolledAt < SETTLES_MS;
