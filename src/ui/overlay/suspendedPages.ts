import { createContext, use, useEffectEvent, useLayoutEffect, useRef } from 'react';

/** The page that something stands on or was opened from, when it is one that may rest. */
export const PageIdContext = createContext<number | null>(null);

type Cleanup = () => void;

let suspendedIds: ReadonlySet<number> = new Set();
let isAppSuspended = false;
/** What resting pages have left standing, and, under null, a resting app outside of them. */
const pendingCleanups = new Map<number | null, Set<Cleanup>>();

function runCleanups(page: number | null) {
  const cleanups = [...(pendingCleanups.get(page) ?? [])];
  pendingCleanups.delete(page);
  for (const end of cleanups) end();
}

/** The pages deep in the stack: they keep their place and run nothing until back leads to them. */
export const suspendedPages = {
  get: () => suspendedIds,
  has: (page: number | null) => isAppSuspended || (page !== null && suspendedIds.has(page)),
  set(next: ReadonlySet<number>) {
    if (next.size !== suspendedIds.size || [...next].some((page) => !suspendedIds.has(page)))
      suspendedIds = next;
  },
  /** To be said before the whole app is hidden, and before it is shown again: then all stands open as it was left. */
  restApp(on: boolean) {
    isAppSuspended = on;
  },
  /** The page is closed: so is all that it left standing. */
  close(page: number) {
    if (!isAppSuspended) runCleanups(page);
  },
  /** What a page that came back did not take up again was closed while it rested. */
  tidy() {
    for (const page of pendingCleanups.keys()) if (!suspendedPages.has(page)) runCleanups(page);
  },
};

/**
 * An effect that a resting page leaves standing: React ends all others when it hides them. It begins when `on`
 * turns true, and ends when that turns false or the component is gone.
 */
export function useEffectAcrossHide(on: boolean, effect: () => Cleanup) {
  const page = use(PageIdContext);
  const cleanup = useRef<Cleanup | null>(null);
  const runEffect = useEffectEvent(effect);
  useLayoutEffect(() => {
    if (cleanup.current) pendingCleanups.get(page)?.delete(cleanup.current);
    if (on) cleanup.current ??= runEffect();
    const end = () => {
      cleanup.current?.();
      cleanup.current = null;
    };
    if (!on) return end();
    return () => {
      if (!suspendedPages.has(page) || !cleanup.current) return end();
      pendingCleanups.set(page, (pendingCleanups.get(page) ?? new Set()).add(cleanup.current));
    };
  }, [on, page]);
}
