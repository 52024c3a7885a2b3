/*
 * Shares one document listener and one idle timer among all users of the hook, which hear only
 * when scrolling starts and when it stops.
 */
import { useSyncExternalStore } from 'react';

const SCROLL_IDLE_MS = 160;

const listeners = new Set<() => void>();
let idleTimer: ReturnType<typeof setTimeout> | undefined;

function notifyListeners() {
  for (const listener of listeners) listener();
}

function onScroll() {
  const isNew = idleTimer === undefined;
  clearTimeout(idleTimer);
  idleTimer = setTimeout(() => {
    // Cleared before notifying, because the snapshot reads `idleTimer` and would still report
    // scrolling.
    idleTimer = undefined;
    notifyListeners();
  }, SCROLL_IDLE_MS);
  if (isNew) notifyListeners();
}

function watchScrolling(listener: () => void) {
  // Scroll events of elements don't bubble, so the document sees them only while capturing.
  if (!listeners.size) document.addEventListener('scroll', onScroll, { capture: true, passive: true });
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
    if (!listeners.size) document.removeEventListener('scroll', onScroll, { capture: true });
  };
}

/**
 * Returns whether any element is scrolling. Browsers drop every other frame if other animations run
 * meanwhile.
 */
export const useIsScrolling = () => useSyncExternalStore(watchScrolling, () => idleTimer !== undefined);
