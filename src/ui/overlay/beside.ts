import { useEffect, useSyncExternalStore } from 'react';

/** Room at one side of the window that whole pages leave free. */
function side() {
  let taken = 0;
  const readers = new Set<() => void>();
  const watch = (reader: () => void) => {
    readers.add(reader);
    return () => {
      readers.delete(reader);
    };
  };
  const get = () => taken;

  function set(width: number) {
    taken = width;
    for (const reader of readers) reader();
  }

  return {
    useLeave(width: number) {
      useEffect(() => {
        set(width);
        return () => set(0);
      }, [width]);
    },
    useWidth: () => useSyncExternalStore(watch, get, get),
  };
}

/** The navigator tells how wide its sidebar is, so that whole pages open beside it. */
export const { useLeave: useLeaveSidebar, useWidth: useSidebarWidth } = side();

/** A panel that is used together with the page below it. */
export const { useLeave: useLeavePanel, useWidth: usePanelWidth } = side();
