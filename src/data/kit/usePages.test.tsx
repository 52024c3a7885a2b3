import { act, renderHook } from '@testing-library/react-native';
import { keyOf } from './cacheKeys';
import { outdated } from './outdated';
import { usePages } from './usePages';

const key = keyOf('own_list', 'me', 'saved');

test('a long list goes on where it ended, and is read anew as far as it was, once something changed', async () => {
  let stored = Array.from({ length: 90 }, (_, at) => ({ id: at }));
  let isOnline = true;
  const asked: [number, number][] = [];
  const read = async (from: number, to: number) => {
    asked.push([from, to]);
    return isOnline ? { rows: stored.slice(from, to + 1), total: stored.length } : undefined;
  };
  const show = () => renderHook(() => usePages(key, read));
  const { result, unmount } = show();
  const list = () => result.current;
  const run = (what: () => void) => act(async () => what());

  await run(() => {});
  expect([list().rows.length, list().total]).toEqual([40, 90]);
  // One that was added above pushes the rest down.
  stored = [{ id: 100 }, ...stored];
  await run(() => list().more());
  expect(list().rows.map(({ id }) => id)).toEqual(Array.from({ length: 79 }, (_, at) => at));

  let putBack = () => {};
  await run(() => {
    putBack = list().hide(1);
  });
  expect([list().rows[1].id, list().total]).toEqual([2, 90]);
  await run(() => putBack());
  expect(list().rows[1].id).toBe(1);

  await run(() => outdated('saved', { userId: 'me' }));
  expect(list().rows.slice(0, 2)).toEqual([{ id: 100 }, { id: 0 }]);
  expect(asked).toEqual([
    [0, 39],
    [40, 79],
    [0, 78],
  ]);

  isOnline = false;
  unmount();
  const again = show();
  await run(() => {});
  expect([again.result.current.state, again.result.current.rows.length]).toEqual(['error', 79]);
});
