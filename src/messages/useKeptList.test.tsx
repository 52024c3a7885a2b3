/*
 * Follows `useKeptList` through a failed load, a live change during a reload and an empty answer,
 * resolving each read by hand.
 */
import { act, renderHook } from '@testing-library/react-native';
import { storage } from '../core/store/storage';
import { useKeptList } from './useKeptList';

test('the list read last is there at once and stays through a failure; what is heard meanwhile is not lost', async () => {
  await storage.setJson('list', { data: ['old'], ts: 0 });
  // Holds one resolver per read, in call order, so index 1 answers the first reload.
  const waiting: ((answer: string[] | undefined) => void)[] = [];
  const read = () => new Promise<string[] | undefined>((resolve) => waiting.push(resolve));
  const { result } = renderHook(() => useKeptList('list', read));
  const seen = () => [result.current.state, result.current.list];
  await act(async () => {});
  expect(seen()).toEqual(['loading', ['old']]);
  await act(async () => waiting[0](undefined));
  expect(seen()).toEqual(['error', ['old']]);

  act(() => result.current.reload());
  // The change shows at once and is applied again to the answer, which doesn't contain "live".
  act(() => result.current.change((list) => (list.includes('live') ? list : ['live', ...list])));
  expect(seen()).toEqual(['loading', ['live', 'old']]);
  await act(async () => waiting[1](['new']));
  expect(seen()).toEqual(['ready', ['live', 'new']]);
  expect((await storage.getJson('list')).data).toEqual(['live', 'new']);

  act(() => result.current.reload());
  // An empty answer counts as success, and this reload has discarded the earlier change.
  await act(async () => waiting[2]([]));
  expect(seen()).toEqual(['ready', []]);
});
