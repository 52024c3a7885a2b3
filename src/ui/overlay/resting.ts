import { createContext, use, useEffectEvent, useLayoutEffect, useRef } from 'react';

/** The page that something stands on or was opened from, when it is one that may rest. */
export const PageContext = createContext<number | null>(null);

type End = () => void;

let resting: ReadonlySet<number> = new Set();
/** What resting pages have left standing. */
const left = new Map<number, Set<End>>();

function endAll(page: number) {
  const ends = [...(left.get(page) ?? [])];
  left.delete(page);
  for (const end of ends) end();
}

/** The pages deep in the stack: they keep their place and run nothing until back leads to them. */
export const restingPages = {
  get: () => resting,
  has: (page: number | null) => page !== null && resting.has(page),
  set(next: ReadonlySet<number>) {
    if (next.size !== resting.size || [...next].some((page) => !resting.has(page))) resting = next;
  },
  /** The page is closed: so is all that it left standing. */
  close: endAll,
  /** What a page that came back did not take up again was closed while it rested. */
  tidy() {
    for (const page of left.keys()) if (!resting.has(page)) endAll(page);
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
    if (page !== null && standing.current) left.get(page)?.delete(standing.current);
    if (on) standing.current ??= start();
    const end = () => {
      standing.current?.();
      standing.current = null;
    };
    if (!on) return end();
    return () => {
      if (page === null || !restingPages.has(page) || !standing.current) return end();
      left.set(page, (left.get(page) ?? new Set()).add(standing.current));
    };
  }, [on, page]);
}
