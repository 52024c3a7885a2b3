import { act, renderHook } from '@testing-library/react-native';
import { dateFilterToRange } from './search/dateFilter';
import { useFeedFilter } from './useFeedFilter';

afterEach(() => jest.useRealTimers());

test('updates the "Today" filter after midnight', () => {
  jest.useFakeTimers({ now: new Date('2026-12-31T23:58+02:00') });
  const { result } = renderHook(useFeedFilter);
  act(() => result.current.choose({ date: 'today', range: dateFilterToRange('today', new Date()) }));
  const { filter } = result.current;
  act(() => jest.advanceTimersByTime(60_000));
  expect(result.current.filter).toBe(filter);
  act(() => jest.advanceTimersByTime(120_000));
  expect(result.current.filter.range).toEqual({ from: '2027-01-01', to: '2027-01-01' });
  act(() => result.current.choose({ date: 'any', range: null }));
  act(() => jest.advanceTimersByTime(60_000));
  expect(result.current.filter.range).toBeNull();
});
