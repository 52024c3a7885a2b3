import { useEffect, useSyncExternalStore } from 'react';

let left = 0;
const readers = new Set<() => void>();
const watch = (reader: () => void) => {
  readers.add(reader);
  return () => {
    readers.delete(reader);
  };
};
const get = () => left;

function set(width: number) {
  left = width;
  for (const reader of readers) reader();
}

/** The navigator tells how wide its sidebar is, so that whole pages open beside it. */
export function useLeaveSidebar(width: number) {
  useEffect(() => {
    set(width);
    return () => set(0);
  }, [width]);
}

export const useSidebarWidth = () => useSyncExternalStore(watch, get, get);
