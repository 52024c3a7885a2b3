import { useSyncExternalStore } from 'react';
import { createSignal } from '../../core/signal';

/** Reason why a link has no target: its event is gone, or the address never existed. */
export type DeadLink = 'event' | 'address';

const changed = createSignal();
let current: DeadLink | null = null;

function setCurrent(next: DeadLink | null) {
  if (next === current) return;
  current = next;
  changed.emit();
}

export const deadLink = {
  show: (reason: DeadLink) => setCurrent(reason),
  close: () => setCurrent(null),
};

/** Returns the dead link whose page is shown, or null. */
export const useDeadLink = () =>
  useSyncExternalStore(
    changed.watch,
    () => current,
    () => null,
  );
