/*
 * Drives the hook with fake timers through a touch, its release and a hidden phase, reading the
 * displayed order as a string of ids.
 */
import { act, renderHook } from '@testing-library/react-native';
import { Activity, type ReactNode } from 'react';
import { useStableOrder } from './useStableOrder';

test('freezes the order of rows during a touch and for two seconds afterwards', () => {
  jest.useFakeTimers();
  const songs = (order: string) => [...order].map((id) => ({ id }));
  let mode: 'visible' | 'hidden' = 'visible';
  const wrapper = ({ children }: { children: ReactNode }) => <Activity mode={mode}>{children}</Activity>;
  const { result, rerender } = renderHook(({ order }: { order: string }) => useStableOrder(songs(order)), {
    initialProps: { order: 'abc' },
    wrapper,
  });
  const displayedOrder = () => result.current.rows.map(({ id }) => id).join('');
  act(() => result.current.touch.onTouchStart());
  // `abc` was frozen at touch start. The new `d` has no frozen place and sorts last, giving
  // `abcd`.
  rerender({ order: 'dcba' });
  // Touch start sets no timer, so even a minute's hold doesn't release the order.
  act(() => void jest.advanceTimersByTime(60_000));
  expect(displayedOrder()).toBe('abcd');
  act(() => result.current.touch.onTouchEnd());
  act(() => void jest.advanceTimersByTime(1900));
  expect(displayedOrder()).toBe('abcd');
  // 1900 + 200 ms passes the 2000 ms limit.
  act(() => void jest.advanceTimersByTime(200));
  expect(displayedOrder()).toBe('dcba');
  // The delay also ends while the app lock hides the list.
  act(() => result.current.touch.onTouchEnd());
  for (mode of ['hidden', 'visible'] as const) {
    rerender({ order: 'abcd' });
    act(() => void jest.advanceTimersByTime(2100));
  }
  // If still frozen, the rows would read `dcba`, the order held at the last touch.
  expect(displayedOrder()).toBe('abcd');
  jest.useRealTimers();
});
