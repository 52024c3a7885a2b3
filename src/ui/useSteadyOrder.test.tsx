/*
 * Checks that the order is held during a touch, released two seconds after it, and not left stuck
 * when the list is hidden meanwhile.
 */
import { act, renderHook } from '@testing-library/react-native';
import { Activity, type ReactNode } from 'react';
import { useSteadyOrder } from './useSteadyOrder';

test('rows keep their places under a finger and for two seconds after it', () => {
  jest.useFakeTimers();
  const songs = (order: string) => [...order].map((id) => ({ id }));
  let mode: 'visible' | 'hidden' = 'visible';
  // Reads the outer `mode` on each render, so assigning it and rerendering hides or shows the
  // hook's component.
  const wrapper = ({ children }: { children: ReactNode }) => <Activity mode={mode}>{children}</Activity>;
  const { result, rerender } = renderHook(({ order }: { order: string }) => useSteadyOrder(songs(order)), {
    initialProps: { order: 'abc' },
    wrapper,
  });
  const shown = () => result.current.rows.map(({ id }) => id).join('');
  act(() => result.current.touch.onTouchStart());
  rerender({ order: 'dcba' });
  act(() => void jest.advanceTimersByTime(60_000));
  expect(shown()).toBe('abcd');
  act(() => result.current.touch.onTouchEnd());
  // Stops 100 ms short of the 2000 ms limit, so the old order must still stand.
  act(() => void jest.advanceTimersByTime(1900));
  expect(shown()).toBe('abcd');
  act(() => void jest.advanceTimersByTime(200));
  expect(shown()).toBe('dcba');
  // Also when somebody leaves the app meanwhile, and unlocks it later.
  act(() => result.current.touch.onTouchEnd());
  // Each pass waits 2100 ms, longer than the hold, first hidden and then visible. The order held
  // here is `dcba`, so `abcd` proves the release.
  for (mode of ['hidden', 'visible'] as const) {
    rerender({ order: 'abcd' });
    act(() => void jest.advanceTimersByTime(2100));
  }
  expect(shown()).toBe('abcd');
  jest.useRealTimers();
});
