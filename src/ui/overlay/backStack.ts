import { useEffectEvent } from 'react';
import { createSignal } from '../../core/signal';
import { useEffectAcrossHide } from './suspendedPages';

export type BackEntry = { closeFn: () => unknown; openedAt: number };

/**
 * Returned by a close function that asks for confirmation first. The layer and everything below it stay open.
 */
export const KEEP_OPEN = Symbol('stays');

/**
 * Time after a layer opened during which back presses are ignored, since they were meant for the previous
 * layer.
 */
const IGNORE_BACK_MS = 300;

const entries: BackEntry[] = [];
const changes = createSignal();

/** Closes the newest layer. Returns false if there is none or it stays open. */
function closeNewest() {
  const newest = entries.pop();
  if (!newest) return false;
  try {
    if (newest.closeFn() !== KEEP_OPEN) return true;
    entries.push(newest);
    return false;
  } catch {
    return true;
  }
}

/** The close functions of all open layers, newest last. */
export const backStack = {
  /** Adds the close function of an opened layer. Returns a function that removes it. */
  push(closeFn: () => unknown) {
    const entry = { closeFn, openedAt: Date.now() };
    entries.push(entry);
    changes.emit();
    return () => {
      const index = entries.indexOf(entry);
      if (index < 0) return;
      entries.splice(index, 1);
      changes.emit();
    };
  },

  /** Handles a back press by closing the newest layer. Returns false if no layer is open. */
  pop() {
    const newest = entries.at(-1);
    if (!newest) return false;
    if (Math.abs(Date.now() - newest.openedAt) < IGNORE_BACK_MS) return true;
    closeNewest();
    changes.emit();
    return true;
  },

  /** Closes all layers, newest first, before switching tabs. Stops at a layer that asks for confirmation. */
  closeAll() {
    while (closeNewest());
    changes.emit();
  },

  get size() {
    return entries.length;
  },

  get entries(): readonly BackEntry[] {
    return entries;
  },

  watch: changes.watch,
};

/** Calls `onClose` on a back press while the component is visible and is the newest layer. */
export function useBackClose(visible: boolean, onClose?: () => unknown) {
  const close = useEffectEvent(() => onClose?.());
  useEffectAcrossHide(visible, () => backStack.push(() => close()));
}
