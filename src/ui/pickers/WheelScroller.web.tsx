/*
 * Implements the wheel as a scrolling `div` with CSS snapping that acts as a spin button.
 * Scrolling and keys report a row to the parent, and a changed `row` prop scrolls the wheel.
 * `settledRow` links the two directions, so a row reported by scrolling doesn't start another
 * scroll.
 */
import { useEffect, useLayoutEffect, useRef } from 'react';
import type { WheelScrollerProps } from './WheelScroller';
import { WHEEL_PADDING, WHEEL_ROW_HEIGHT, wheelRowAt } from './wheel';

const STEPS: Record<string, number> = { ArrowUp: -1, ArrowDown: 1, PageUp: -10, PageDown: 10 };

/** A scrollable column that snaps to a row. */
export function WheelScroller({ label, row, rows, onSettle, children }: WheelScrollerProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const settledRow = useRef(row);
  const idleTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A layout effect places the wheel before the first paint, so it doesn't visibly jump from row
  // 0.
  useLayoutEffect(() => {
    scroller.current!.scrollTop = row * WHEEL_ROW_HEIGHT;
    return () => clearTimeout(idleTimer.current);
  }, []);
  useEffect(() => {
    if (settledRow.current === row) return;
    settledRow.current = row;
    scroller.current?.scrollTo({ top: row * WHEEL_ROW_HEIGHT, behavior: 'smooth' });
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
        // Stops the browser from scrolling by its own step as well.
        event.preventDefault();
        onSettle(wheelRowAt((row + STEPS[event.key]) * WHEEL_ROW_HEIGHT, rows));
      }}
      onScroll={({ currentTarget }) => {
        // Each scroll event restarts the wait, so a row is reported after 120 ms without movement.
        clearTimeout(idleTimer.current);
        idleTimer.current = setTimeout(() => {
          settledRow.current = wheelRowAt(currentTarget.scrollTop, rows);
          onSettle(settledRow.current);
        }, 120);
      }}
      style={{
        height: '100%',
        overflowY: 'auto',
        overscrollBehavior: 'contain',
        scrollSnapType: 'y mandatory',
        scrollbarWidth: 'none',
        boxSizing: 'border-box',
        padding: `${WHEEL_PADDING}px 0`,
        scrollPadding: `${WHEEL_PADDING}px 0`,
      }}
    >
      {children}
    </div>
  );
}
