import { type RefObject, useEffect } from 'react';
import type { ViewInstance } from 'react-native';
import { scrollerOf } from '../core/scrollerOf.web';

const REST_MS = 200;

/** Moves a child without taking focus or anything that plays from it; browsers know it since 2025. */
type Movable = HTMLElement & { moveBefore?: (child: Element, before: Element | null) => void };

function putInOrder(rows: Movable) {
  const seen = ([...rows.children] as HTMLElement[]).sort((a, b) => a.offsetTop - b.offsetTop);
  let next = rows.firstElementChild;
  for (const row of seen) {
    if (row === next) next = row.nextElementSibling;
    else rows.moveBefore?.(row, next);
  }
}

/**
 * A list uses its rows again, and leaves them in the page in any order. The Tab key and screen readers go by that
 * order, so it follows what is seen whenever the list rests and before the keyboard moves on. The header's view
 * leads to the rows; another `list` begins anew.
 */
export function useReadingOrder(header: RefObject<ViewInstance | null>, list: string) {
  useEffect(() => {
    const box = header.current as unknown as HTMLElement;
    const scroller = scrollerOf(box);
    if (!scroller) return;
    const order = () => {
      const parts = [...(box.parentElement?.parentElement?.children ?? [])] as Movable[];
      const rows = parts.find(({ firstElementChild: row }) => (row as HTMLElement | null)?.style.top);
      if (!rows) return;
      const { scrollTop } = scroller;
      putInOrder(rows);
      // Browsers scroll to what has the focus when it is moved.
      scroller.scrollTop = scrollTop;
    };
    let timer = setTimeout(order, REST_MS);
    const onScroll = () => {
      clearTimeout(timer);
      timer = setTimeout(order, REST_MS);
    };
    const onKeyDown = ({ key }: KeyboardEvent) => {
      if (key === 'Tab') order();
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
