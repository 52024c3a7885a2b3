import { type RefObject, useEffect } from 'react';
import type { ViewInstance } from 'react-native';
import { closestScroller } from '../core/closestScroller.web';

const SCROLL_IDLE_MS = 200;

/**
 * `moveBefore` moves an element without losing its focus or playback state. Supported by browsers since 2025.
 */
type MovableElement = HTMLElement & { moveBefore?: (child: Element, before: Element | null) => void };

function sortByPosition(rows: MovableElement) {
  const sortedRows = ([...rows.children] as HTMLElement[]).sort((a, b) => a.offsetTop - b.offsetTop);
  let nextInDom = rows.firstElementChild;
  for (const row of sortedRows) {
    if (row === nextInDom) nextInDom = row.nextElementSibling;
    else rows.moveBefore?.(row, nextInDom);
  }
}

/**
 * Sorts a recycling list's DOM nodes by their position, which the Tab key and screen readers rely on. Runs
 * after scrolling and before Tab moves the focus. Pass a new `list` value when another list replaces this
 * one.
 */
export function useDomOrder(header: RefObject<ViewInstance | null>, list: string) {
  useEffect(() => {
    const box = header.current as unknown as HTMLElement;
    const scroller = closestScroller(box);
    if (!scroller) return;
    const sortRows = () => {
      const parts = [...(box.parentElement?.parentElement?.children ?? [])] as MovableElement[];
      const rows = parts.find(({ firstElementChild: row }) => (row as HTMLElement | null)?.style.top);
      if (!rows) return;
      const { scrollTop } = scroller;
      sortByPosition(rows);
      // Browsers scroll to a focused element when it is moved, so restore the offset.
      scroller.scrollTop = scrollTop;
    };
    let timer = setTimeout(sortRows, SCROLL_IDLE_MS);
    const onScroll = () => {
      clearTimeout(timer);
      timer = setTimeout(sortRows, SCROLL_IDLE_MS);
    };
    const onKeyDown = ({ key }: KeyboardEvent) => {
      if (key === 'Tab') sortRows();
    };
    scroller.addEventListener('scroll', onScroll, { passive: true });
    scroller.addEventListener('keydown', onKeyDown);
    return () => {
      clearTimeout(timer);
      scroller.removeEventListener('scroll', onScroll);
      scroller.removeEventListener('keydown', onKeyDown);
    };
  }, [list]);
}
