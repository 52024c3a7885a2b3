import { useEffectEvent } from 'react';
import { createSignal } from '../../core/signal';
import { useEffectAcrossHide } from './suspendedPages';

export type BackEntry = { closeFn: () => unknown; openedAt: number };

/**
 * Returned by a close function that asks for confirmation first. The layer and everything below it stay open.
 */
export const KEEP_OPEN = Symbol('stays');

/** Ignores a back press directly after a layer opened, since it was meant for the previous one. */
const IGNORE_BACK_MS = 300;

const entries: BackEntry[] = [];
const changes = createSignal();

/** Returns whether a layer was closed. */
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
  /** Returns a function that removes the entry. */
  push(closeFn: () => unknown) {
    const entry = { closeFn, openedAt: Date.now() };
    entries.push(entry);
    changes.emit();
    return () => {
      const at = entries.indexOf(entry);
      if (at < 0) return;
      entries.splice(at, 1);
      changes.emit();
    };
  },

  /** Returns whether the back press was handled. */
  pop() {
    const newest = entries.at(-1);
    if (!newest) return false;
    if (Math.abs(Date.now() - newest.openedAt) < IGNORE_BACK_MS) return true;
    closeNewest();
    changes.emit();
    return true;
  },

  /** Closes all layers, newest first, before switching tabs. */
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

/** Makes a back press close this component first while it is visible. */
export function useBackClose(visible: boolean, onClose?: () => unknown) {
  const close = useEffectEvent(() => onClose?.());
  useEffectAcrossHide(visible, () => backStack.push(() => close()));
}
