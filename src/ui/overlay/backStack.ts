import { useEffectEvent } from 'react';
import { createSignal } from '../../core/signal';
import { useEffectAcrossHide } from './suspendedPages';

export type BackEntry = { closeFn: () => unknown; openedAt: number };

/** What a close action answers that asks first: it keeps its place, and what lies below it stays open too. */
export const KEEP_OPEN = Symbol('stays');

/** A press this soon after a sheet opened was meant for what lay there before. */
const IGNORE_BACK_MS = 300;

const entries: BackEntry[] = [];
const changes = createSignal();

/** Answers whether something went. */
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

/** The close actions of what is open, newest last. */
export const backStack = {
  /** Answers a remover. */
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

  /** Answers whether the press was handled. */
  pop() {
    const newest = entries.at(-1);
    if (!newest) return false;
    if (Math.abs(Date.now() - newest.openedAt) < IGNORE_BACK_MS) return true;
    closeNewest();
    changes.emit();
    return true;
  },

  /** Closes everything, the newest first: the way to another tab. */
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

/** While visible, a back press closes it before anything below it. */
export function useBackClose(visible: boolean, onClose?: () => unknown) {
  const close = useEffectEvent(() => onClose?.());
  useEffectAcrossHide(visible, () => backStack.push(() => close()));
}
