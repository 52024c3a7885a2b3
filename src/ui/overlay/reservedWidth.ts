import { useEffect, useState, useSyncExternalStore } from 'react';
import { createSignal } from '../../core/signal';
import { COLUMN_WIDTH } from '../../theme';
import { useWindow } from '../useWindow';

let lastOrder = 0;
const nextOrder = () => ++lastOrder;

/**
 * Creates hooks that reserve and return the width that full pages leave free at one side of the window. Pages
 * opened after a panel cover it.
 */
function side(edge: 'sidebar' | 'panel') {
  const reservedWidths = new Map<number, number>();
  const changes = createSignal();

  function reserve(order: number, width: number) {
    if (width) reservedWidths.set(order, width);
    else reservedWidths.delete(order);
    changes.emit();
  }

  return {
    useReserve(width: number) {
      const [order] = useState(nextOrder);
      useEffect(() => {
        reserve(order, width);
        return () => reserve(order, 0);
      }, [order, width]);
    },
    useWidth() {
      const [order] = useState(nextOrder);
      const relevantWidths = () =>
        [...reservedWidths].filter(([reservedOrder]) => edge === 'sidebar' || reservedOrder > order);
      const get = () => Math.max(0, ...relevantWidths().map(([, width]) => width));
      return useSyncExternalStore(changes.watch, get, get);
    },
  };
}

/** The navigator reserves the sidebar's width, so that full pages open next to it. */
export const { useReserve: useReserveSidebar, useWidth: useSidebarWidth } = side('sidebar');

/** A panel reserves its width, so that the page below stays usable next to it. */
export const { useReserve: useReservePanel, useWidth: usePanelWidth } = side('panel');

/** Reserves space for a panel next to the page below it, if the window is wide enough for both. */
export function useTwoPaneLayout() {
  const isTwoPane = useWindow().width - useSidebarWidth() >= 2 * COLUMN_WIDTH.sheet;
  useReservePanel(isTwoPane ? COLUMN_WIDTH.sheet : 0);
}
