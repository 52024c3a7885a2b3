import { useSyncExternalStore } from 'react';
import { createSignal } from '../../core/signal';

/** Reason why a link has no target: its event is gone, or the address never existed. */
export type DeadLinkReason = 'event' | 'address';

const changed = createSignal();
let current: DeadLinkReason | null = null;

function setCurrent(next: DeadLinkReason | null) {
  if (next === current) return;
  current = next;
  changed.emit();
}

export const deadLink = {
  show: (reason: DeadLinkReason) => setCurrent(reason),
  close: () => setCurrent(null),
  isShown: () => current !== null,
};

/** Returns the dead link whose page is shown, or null. */
export const useDeadLink = () =>
  useSyncExternalStore(
    changed.watch,
    () => current,
    () => null,
  );
