import { act, renderHook } from '@testing-library/react-native';
import { useMinute } from './useMinute';

test('useMinute re-renders once a minute', () => {
  jest.useFakeTimers({ now: new Date('2027-03-05T19:00:20Z') });
  let renders = 0;
  const { result } = renderHook(() => {
    renders++;
    return useMinute();
  });
  act(() => void jest.advanceTimersByTime(39_000));
  expect(renders).toBe(1);
  act(() => void jest.advanceTimersByTime(1000));
  expect([renders, result.current.toISOString()]).toEqual([2, '2027-03-05T19:01:00.000Z']);
  jest.useRealTimers();
});
