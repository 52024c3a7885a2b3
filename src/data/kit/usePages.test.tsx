import { act, renderHook } from '@testing-library/react-native';
import { startTransition, useLayoutEffect } from 'react';
import { queryKey } from './cacheKeys';
import { invalidate } from './invalidate';
import { type PagedList, type PageRequest, usePages } from './usePages';

const run = (what: () => void) => act(async () => what());

test('loads further pages and refetches all loaded rows after changes', async () => {
  let stored = Array.from({ length: 90 }, (_, index) => ({ id: index }));
  let isOnline = true;
  const requests: [number, number][] = [];
  const read = async ({ from, size }: PageRequest<{ id: number }>) => {
    requests.push([from, size]);
    return isOnline ? { rows: stored.slice(from, from + size), total: stored.length } : undefined;
  };
  const key = queryKey('own_list', 'me', 'saved');
  const show = () => renderHook(() => usePages(key, read, { isCached: true }));
  const { result, unmount } = show();
  const list = () => result.current;

  await run(() => {});
  expect([list().rows.length, list().total]).toEqual([40, 90]);
  // A new row at the top shifts all others.
  stored = [{ id: 100 }, ...stored];
  await run(() => list().more());
  expect(list().rows.map(({ id }) => id)).toEqual(Array.from({ length: 79 }, (_, index) => index));

  let putBack = () => {};
  await run(() => {
    putBack = list().hide(1);
  });
  expect([list().rows[1].id, list().total]).toEqual([2, 90]);
  await run(() => putBack());
  expect(list().rows[1].id).toBe(1);

  await run(() => invalidate('saved', { userId: 'me' }));
  expect(list().rows.slice(0, 2)).toEqual([{ id: 100 }, { id: 0 }]);
  expect(requests).toEqual([
    [0, 40],
    [40, 40],
    [0, 79],
  ]);

  isOnline = false;
  unmount();
  const remounted = show();
  await run(() => {});
  expect([remounted.result.current.state, remounted.result.current.rows.length]).toEqual(['error', 79]);
});

test('loads more pages while all rows are hidden', async () => {
  const { list, answer } = await open({ isVisible: ({ id }) => id < 'c' });
  for (const ids of ['ihg', 'fed']) {
    await answer(ids);
    expect([said(list().rows), list().state]).toEqual(['', 'loading']);
  }
  await answer('zya');
  expect([said(list().rows), list().state]).toEqual(['a', 'ready']);
  // A list calls `onEndReached` once per length.
  await run(() => list().more());
  await answer('xwv');
  await answer('b');
  expect(said(list().rows)).toBe('ab');
});

interface Line {
  id: string;
  text?: string;
}
const lines = (ids: string): Line[] => [...ids].map((id) => ({ id }));
const said = (rows: Line[]) => rows.map(({ id, text = '' }) => id + text).join('');
const latestFirst = { order: (a: Line, b: Line) => (a.id < b.id ? 1 : -1) };

/** Renders a list with three rows per page. The test decides when requests are answered. */
async function open(options: Parameters<typeof usePages<Line>>[2] = {}) {
  const requests: PageRequest<Line>[] = [];
  const resolvers: ((answer: Line[] | undefined) => void)[] = [];
  const read = (pageRequest: PageRequest<Line>) => {
    requests.push(pageRequest);
    return new Promise<Line[] | undefined>((resolve) => resolvers.push(resolve));
  };
  const hook = renderHook(
    (more: typeof options) => usePages('lines', read, { size: 3, ...options, ...more }),
    {
      initialProps: {},
    },
  );
  await run(() => {});
  return {
    ...hook,
    list: () => hook.result.current,
    asked: requests,
    answer: (ids?: string) => run(() => resolvers.shift()?.(ids === undefined ? undefined : lines(ids))),
  };
}

type List = PagedList<Line>;

test.each<[string, object, string, (list: List) => void, string, string, boolean]>([
  ['what came since', {}, 'cba', (list) => list.add({ id: 'd' }), 'cba', 'dcba', true],
  ['what went since', {}, 'cba', (list) => list.remove('b'), 'cba', 'ca', true],
  ['what changed since', {}, 'cba', (list) => list.change({ id: 'b', text: '!' }), 'cba', 'cb!a', true],
  ['one of another list', {}, 'cba', (list) => list.change({ id: 'z', text: '!' }), 'cba', 'cba', true],
  ['all of it', {}, 'cb', (list) => list.change((line) => ({ ...line, text: '.' })), 'cba', 'c.b.a.', true],
  ['one that came twice', {}, 'cba', (list) => list.add({ id: 'a' }), 'cba', 'cba', true],
  ['to its place', latestFirst, 'dba', (list) => list.add({ id: 'c' }), 'dba', 'dcba', true],
  ['behind all that was read', latestFirst, 'dcb', (list) => list.add({ id: 'a' }), 'dcb', 'dcb', true],
  ['behind the end', latestFirst, 'dc', (list) => list.add({ id: 'a' }), 'dc', 'dca', false],
])('keeps changes received during a request: %s', async (...given) => {
  const [, options, first, applyChange, laterIds, shown, hasMore] = given;
  const { list, answer } = await open(options);
  await answer(first);
  await run(() => list().reload());
  await run(() => applyChange(list()));
  await answer(laterIds);
  expect([said(list().rows), list().hasMore, list().state]).toEqual([shown, hasMore, 'ready']);
});

test.each([
  ['a new first row', {}, 'edcba', 'fedcb', 'fedcb'],
  ['a new first row in sorted pages', latestFirst, 'edcba', 'fedcb', 'fedcba'],
  ['the last row was deleted', {}, 'edcba', 'edcb9', 'edcb9'],
  ['no overlap with the loaded rows', {}, 'edcba', 'zyxwv', 'zyxwv'],
  ['a middle row was deleted', latestFirst, 'edcba', 'edba9', 'edba9'],
  ['unchanged rows', latestFirst, 'edcba', 'edcba', 'edcba'],
])('refetches the loaded rows: %s', async (_, options, before, now, shown) => {
  const { list, asked: requests, answer } = await open(options);
  await answer(before.slice(0, 3));
  await run(() => list().more());
  await answer(before.slice(3));
  const { rows } = list();
  await run(() => list().reload());
  await answer(now);
  expect(requests.at(-1)).toEqual({ from: 0, size: 5 });
  expect(said(list().rows)).toBe(shown);
  // Equal rows must not cause a re-render.
  expect(
    list()
      .rows.filter((row) => !rows.includes(row))
      .map(({ id }) => id),
  ).toEqual([...shown].filter((id) => !before.includes(id)));
});

test('keeps later rows when a reload is limited to one page', async () => {
  const { list, asked: requests, answer } = await open({ maxRows: 3 });
  await answer('fed');
  await run(() => list().more());
  await answer('cba');
  await run(() => list().reload());
  expect(requests.at(-1)).toEqual({ from: 0, size: 3 });
  await answer('gfe');
  expect([said(list().rows), list().hasMore]).toEqual(['gfedcba', true]);
});

test('loads the next page after another request or a failure', async () => {
  const { list, asked: requests, answer } = await open();
  await run(() => list().more());
  await answer('fed');
  expect(requests[1]).toEqual({ size: 3, from: 3, after: { id: 'd' } });
  await answer(undefined);
  expect([said(list().rows), list().state]).toEqual(['fed', 'error']);
  await run(() => list().reload());
  expect(list().state).toBe('loading');
  await answer('fed');
  await answer('c');
  expect([said(list().rows), list().hasMore, requests.length]).toEqual(['fedc', false, 4]);
  await run(() => list().more());
  expect(requests.length).toBe(4);
});

test('keeps received changes when the request fails', async () => {
  const { list, answer } = await open();
  await run(() => list().add({ id: 'a' }));
  await answer(undefined);
  expect([said(list().rows), list().state]).toEqual(['a', 'error']);
});

test('keeps the old rows until the new part is loaded', async () => {
  const { list, rerender, answer } = await open({ refetchKey: 'all' });
  await answer('cba');
  rerender({ refetchKey: 'mine' });
  expect([said(list().rows), list().state, list().loadedKey]).toEqual(['cba', 'loading', 'all']);
  await run(() => list().add({ id: 'd' }));
  await answer('b');
  expect([said(list().rows), list().state, list().loadedKey]).toEqual(['db', 'ready', 'mine']);
});

test('applies each slow response during frequent reloads', async () => {
  const { list, rerender, asked: requests, answer } = await open({ refetchKey: 'all' });
  await answer('cba');
  rerender({ refetchKey: 'mine' });
  for (let changes = 0; changes < 3; changes++) await run(() => list().reload());
  await answer('cba');
  expect([said(list().rows), list().state, list().loadedKey, requests.length]).toEqual([
    'cba',
    'ready',
    'mine',
    3,
  ]);
  // Scrolling on during a reload must still load the next page.
  await run(() => list().more());
  await run(() => list().reload());
  await run(() => list().remove('a'));
  await answer('dcba');
  expect([said(list().rows), requests.at(-1)?.after]).toEqual(['dcb', { id: 'b' }]);
  await answer('9');
  expect([said(list().rows), requests.length]).toEqual(['dcb9', 5]);
  await answer(undefined);
  expect([said(list().rows), list().state]).toEqual(['dcb9', 'error']);
});

test('shows stored rows until a response arrives', async () => {
  const saved: string[] = [];
  const persistence = { read: async () => lines('old'), save: (rows: Line[]) => void saved.push(said(rows)) };
  const { list, answer } = await open({ persisted: persistence });
  expect([said(list().rows), list().state]).toEqual(['old', 'loading']);
  await answer(undefined);
  expect([said(list().rows), list().state]).toEqual(['old', 'error']);
  await run(() => list().refresh());
  expect(list().isRefreshing).toBe(true);
  await answer('');
  expect([said(list().rows), list().state, list().isRefreshing]).toEqual(['', 'ready', false]);
  await run(() => list().add({ id: 'a' }));
  expect(saved).toEqual(['', 'a']);
});

test('keeps the list idle when a row is removed during a transition', async () => {
  const read = async () => lines('ab');
  const { result } = renderHook(() => {
    const list = usePages('lines', read);
    // Simulates a list that reports its end whenever its rows change.
    useLayoutEffect(() => list.more(), [list.rows]);
    return list;
  });
  await run(() => {});
  await run(() => {
    startTransition(() => result.current.add({ id: 'c' }));
    result.current.remove('a');
  });
  expect(said(result.current.rows)).toBe('cb');
});
