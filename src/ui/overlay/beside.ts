import { useEffect, useState, useSyncExternalStore } from 'react';
import { createSignal } from '../../core/signal';
import { COLUMN } from '../../theme';
import { useWindow } from '../useWindow';

let opened = 0;
const inOrder = () => ++opened;

/** Room at one side of the window that whole pages leave free. Those that open over a `panel` cover it. */
function side(as: 'sidebar' | 'panel') {
  const taken = new Map<number, number>();
  const changes = createSignal();

  function set(place: number, width: number) {
    if (width) taken.set(place, width);
    else taken.delete(place);
    changes.tell();
  }

  return {
    useLeave(width: number) {
      const [place] = useState(inOrder);
      useEffect(() => {
        set(place, width);
        return () => set(place, 0);
      }, [place, width]);
    },
    useWidth() {
      const [place] = useState(inOrder);
      const counted = () => [...taken].filter(([taker]) => as === 'sidebar' || taker > place);
      const get = () => Math.max(0, ...counted().map(([, width]) => width));
      return useSyncExternalStore(changes.watch, get, get);
    },
  };
}

/** The navigator tells how wide its sidebar is, so that whole pages open beside it. */
export const { useLeave: useLeaveSidebar, useWidth: useSidebarWidth } = side('sidebar');

/** A panel that is used together with the page below it. */
export const { useLeave: useLeavePanel, useWidth: usePanelWidth } = side('panel');

/** A panel and the page below it stand beside each other where there is room for both. */
export function useBesidePage() {
  const hasRoom = useWindow().width - useSidebarWidth() >= 2 * COLUMN.sheet;
  useLeavePanel(hasRoom ? COLUMN.sheet : 0);
}
