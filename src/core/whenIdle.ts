/** Does something once the device has nothing better to do, and at the latest after `patience`. */
export function whenIdle(act: () => void, patience: number) {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(act, { timeout: patience });
  else setTimeout(act, Math.min(patience, 1000));
}
