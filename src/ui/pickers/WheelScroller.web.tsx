import { useEffect, useLayoutEffect, useRef } from 'react';
import type { WheelScrollerProps } from './WheelScroller';
import { PAD, ROW, rowAt } from './wheel';

const STEPS: Record<string, number> = { ArrowUp: -1, ArrowDown: 1, PageUp: -10, PageDown: 10 };

/** A column that comes to rest with a row in its middle. */
export function WheelScroller({ label, row, rows, onSettle, children }: WheelScrollerProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const settled = useRef(row);
  const rest = useRef<ReturnType<typeof setTimeout>>(undefined);
  useLayoutEffect(() => {
    scroller.current!.scrollTop = row * ROW;
    return () => clearTimeout(rest.current);
  }, []);
  useEffect(() => {
    if (settled.current === row) return;
    settled.current = row;
    scroller.current?.scrollTo({ top: row * ROW, behavior: 'smooth' });
  }, [row]);
  return (
    <div
      ref={scroller}
      role="spinbutton"
      tabIndex={0}
      aria-label={label}
      aria-valuenow={row}
      aria-valuemin={0}
      aria-valuemax={rows - 1}
      onKeyDown={(event) => {
        if (!(event.key in STEPS)) return;
        event.preventDefault();
        onSettle(rowAt((row + STEPS[event.key]) * ROW, rows));
      }}
      onScroll={({ currentTarget }) => {
        clearTimeout(rest.current);
        rest.current = setTimeout(() => {
          settled.current = rowAt(currentTarget.scrollTop, rows);
          onSettle(settled.current);
        }, 120);
      }}
      style={{
        height: '100%',
        overflowY: 'auto',
        overscrollBehavior: 'contain',
        scrollSnapType: 'y mandatory',
        scrollbarWidth: 'none',
        boxSizing: 'border-box',
        padding: `${PAD}px 0`,
        scrollPadding: `${PAD}px 0`,
      }}
    >
      {children}
    </div>
  );
}
