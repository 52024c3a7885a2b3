import { createContext, use, useEffectEvent, useLayoutEffect, useRef } from 'react';

/**
 * Id of the page that contains this component or from which it was opened. Null outside of suspendable pages.
 */
export const PageIdContext = createContext<number | null>(null);

type Cleanup = () => void;

let suspendedIds: ReadonlySet<number> = new Set();
let isAppSuspended = false;
/**
 * Cleanup functions of effects that stay active while their page is suspended, by page id. The key null is
 * for effects outside of pages while the whole app is hidden.
 */
const pendingCleanups = new Map<number | null, Set<Cleanup>>();

function runCleanups(page: number | null) {
  const cleanups = [...(pendingCleanups.get(page) ?? [])];
  pendingCleanups.delete(page);
  for (const cleanup of cleanups) cleanup();
}

/** Suspended pages deep in the stack. They keep their state but run no effects until the user returns. */
export const suspendedPages = {
  get: () => suspendedIds,
  has: (page: number | null) => isAppSuspended || (page !== null && suspendedIds.has(page)),
  set(next: ReadonlySet<number>) {
    if (next.size !== suspendedIds.size || [...next].some((page) => !suspendedIds.has(page)))
      suspendedIds = next;
  },
  /** Call before hiding and before showing the whole app, so that open layers stay open. */
  setAppSuspended(isSuspended: boolean) {
    isAppSuspended = isSuspended;
  },
  /** Ends the remaining effects of a closed page. */
  close(page: number) {
    if (!isAppSuspended) runCleanups(page);
  },
  /** Ends effects that a restored page didn't reclaim, because their component was removed meanwhile. */
  tidy() {
    for (const page of pendingCleanups.keys()) if (!suspendedPages.has(page)) runCleanups(page);
  },
};

/**
 * Runs an effect that stays active while its page is suspended, although React cleans up effects when
 * `<Activity>` hides the tree. The effect runs while `isEnabled` is true and the component is mounted.
 */
export function useEffectAcrossHide(isEnabled: boolean, effect: () => Cleanup) {
  const page = use(PageIdContext);
  const cleanup = useRef<Cleanup | null>(null);
  const runEffect = useEffectEvent(effect);
  useLayoutEffect(() => {
    if (cleanup.current) pendingCleanups.get(page)?.delete(cleanup.current);
    if (isEnabled) cleanup.current ??= runEffect();
    const cleanUp = () => {
      cleanup.current?.();
      cleanup.current = null;
    };
    if (!isEnabled) return cleanUp();
    return () => {
      if (!suspendedPages.has(page) || !cleanup.current) return cleanUp();
      pendingCleanups.set(page, (pendingCleanups.get(page) ?? new Set()).add(cleanup.current));
    };
  }, [isEnabled, page]);
}
