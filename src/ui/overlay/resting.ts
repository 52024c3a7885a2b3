import { createContext, use, useEffectEvent, useLayoutEffect, useRef } from 'react';

/** The page that something stands on or was opened from, when it is one that may rest. */
export const PageContext = createContext<number | null>(null);

type End = () => void;

let resting: ReadonlySet<number> = new Set();
let isAppResting = false;
/** What resting pages have left standing, and, under null, a resting app outside of them. */
const left = new Map<number | null, Set<End>>();

function endAll(page: number | null) {
  const ends = [...(left.get(page) ?? [])];
  left.delete(page);
  for (const end of ends) end();
}

/** The pages deep in the stack: they keep their place and run nothing until back leads to them. */
export const restingPages = {
  get: () => resting,
  has: (page: number | null) => isAppResting || (page !== null && resting.has(page)),
  set(next: ReadonlySet<number>) {
    if (next.size !== resting.size || [...next].some((page) => !resting.has(page))) resting = next;
  },
  /** To be said before the whole app is hidden, and before it is shown again: then all stands open as it was left. */
  restApp(on: boolean) {
    isAppResting = on;
  },
  /** The page is closed: so is all that it left standing. */
  close(page: number) {
    if (!isAppResting) endAll(page);
  },
  /** What a page that came back did not take up again was closed while it rested. */
  tidy() {
    for (const page of left.keys()) if (!restingPages.has(page)) endAll(page);
  },
};

/**
 * An effect that a resting page leaves standing: React ends all others when it hides them. It begins when `on`
 * turns true, and ends when that turns false or the component is gone.
 */
export function useLasting(on: boolean, begin: () => End) {
  const page = use(PageContext);
  const standing = useRef<End | null>(null);
  const start = useEffectEvent(begin);
  useLayoutEffect(() => {
    if (standing.current) left.get(page)?.delete(standing.current);
    if (on) standing.current ??= start();
    const end = () => {
      standing.current?.();
      standing.current = null;
    };
    if (!on) return end();
    return () => {
      if (!restingPages.has(page) || !standing.current) return end();
      left.set(page, (left.get(page) ?? new Set()).add(standing.current));
    };
  }, [on, page]);
}
