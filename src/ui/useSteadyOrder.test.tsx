import { act, renderHook } from '@testing-library/react-native';
import { useSteadyOrder } from './useSteadyOrder';

test('rows keep their places under a finger and for two seconds after it', () => {
  jest.useFakeTimers();
  const songs = (order: string) => [...order].map((id) => ({ id }));
  const { result, rerender } = renderHook(({ order }: { order: string }) => useSteadyOrder(songs(order)), {
    initialProps: { order: 'abc' },
  });
  const shown = () => result.current.rows.map(({ id }) => id).join('');
  act(() => result.current.touch.onTouchStart());
  rerender({ order: 'dcba' });
  act(() => void jest.advanceTimersByTime(60_000));
  expect(shown()).toBe('abcd');
  act(() => result.current.touch.onTouchEnd());
  act(() => void jest.advanceTimersByTime(1900));
  expect(shown()).toBe('abcd');
  act(() => void jest.advanceTimersByTime(200));
  expect(shown()).toBe('dcba');
  jest.useRealTimers();
});
