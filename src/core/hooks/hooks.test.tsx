import { act, renderHook } from '@testing-library/react-native';
import { Activity, type ReactNode } from 'react';
import { callStore } from '../backend/requests';
import { storage } from '../store/storage';
import { setToastHandler } from '../toast';
import { hasContent, useDraft } from './useDraft';
import { useLatest } from './useLatest';
import { createOptimisticWrite } from './useOptimisticWrite';
import { useUnmountSignal } from './useUnmountSignal';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const wait = (ms: number) => act(async () => void (await jest.advanceTimersByTimeAsync(ms)));

test('keeps drafts and requests while the screen is hidden', async () => {
  const restore = jest.fn();
  await storage.setJson('draft:hidden', { text: 'stored' });
  let mode: 'visible' | 'hidden' = 'visible';
  const wrapper = ({ children }: { children: ReactNode }) => <Activity mode={mode}>{children}</Activity>;
  const screen = renderHook(
    () => {
      useDraft('draft:hidden', () => ({ text: 'typed' }), restore);
      return { start: useLatest(), whileOpen: useUnmountSignal() };
    },
    { wrapper },
  );
  await wait(1000);
  const isLatest = screen.result.current.start();
  const sending = screen.result.current.whileOpen();
  for (mode of ['hidden', 'visible'] as const) {
    screen.rerender({});
    await wait(1000);
    expect([isLatest(), sending.aborted]).toEqual([true, false]);
  }
  expect(restore).toHaveBeenCalledTimes(1);
  screen.unmount();
  expect([isLatest(), sending.aborted]).toEqual([false, true]);
});

test('hasContent ignores switches, zeros and empty values', () => {
  expect(hasContent({ a: ' ', b: [], c: 0, d: true, e: null, f: {} })).toBe(false);
  expect([{ a: 'x' }, { b: [0] }, { c: 2 }, { f: { g: 1 } }].every(hasContent)).toBe(true);
});

test('restores, updates and clears a draft', async () => {
  const key = 'draft:echo:e1:u1';
  await storage.setJson(key, { text: 'stored' });
  const restore = jest.fn();
  const form = renderHook(({ text }: { text: string }) => useDraft(key, () => ({ text }), restore), {
    initialProps: { text: '' },
  });
  await wait(1000);
  expect(restore).toHaveBeenCalledWith({ text: 'stored' });
  expect(await storage.getJson(key)).toEqual({ text: 'stored' });

  form.rerender({ text: 'a' });
  await wait(500);
  form.rerender({ text: 'ab' });
  await wait(599);
  expect(await storage.getJson(key)).toEqual({ text: 'stored' });
  await wait(1);
  expect(await storage.getJson(key)).toEqual({ text: 'ab' });

  form.rerender({ text: '  ' });
  await wait(600);
  expect(await storage.get(key)).toBe(null);

  form.rerender({ text: 'sent' });
  await wait(600);
  act(() => form.result.current.clearDraft());
  form.rerender({ text: 'after' });
  await wait(1000);
  expect(await storage.get(key)).toBe(null);
  form.rerender({ text: '' });
  form.rerender({ text: 'the next' });
  form.unmount();
  expect(await storage.getJson(key)).toEqual({ text: 'the next' });
});

test("doesn't restore a draft that was submitted before it was saved", async () => {
  const key = 'draft:dm:u2:u1';
  const form = renderHook(({ body }: { body: string }) => useDraft(key, () => ({ body }), jest.fn()), {
    initialProps: { body: '' },
  });
  await wait(0);
  form.rerender({ body: 'Yebo' });
  await wait(100);
  act(() => form.result.current.clearDraft());
  await wait(1000);
  expect(await storage.get(key)).toBe(null);
});

test('saves the latest input under its own key on unmount', async () => {
  const form = renderHook(
    ({ to, body }: { to: string; body: string }) =>
      useDraft(
        `draft:dm:${to}`,
        () => ({ body }),
        () => {},
      ),
    { initialProps: { to: 'a', body: '' } },
  );
  await wait(0);
  form.rerender({ to: 'a', body: 'for a' });
  await wait(100);
  form.rerender({ to: 'b', body: '' });
  await wait(0);
  form.rerender({ to: 'b', body: 'for b' });
  await wait(100);
  form.unmount();
  await wait(0);
  expect([await storage.getJson('draft:dm:a'), await storage.getJson('draft:dm:b')]).toEqual([
    { body: 'for a' },
    { body: 'for b' },
  ]);
});

test('useLatest rejects outdated requests and all after unmount', () => {
  const { result, unmount } = renderHook(() => useLatest());
  const first = result.current();
  const second = result.current();
  expect([first(), second()]).toEqual([false, true]);
  unmount();
  expect(second()).toBe(false);
});

/** Taps on a like button: the results of the writes, the final state, and the number of error messages. */
test.each<[string, unknown[], boolean, number]>([
  ['stored', [true], true, 0],
  ['refused', [{ error: { message: 'no' } }], false, 1],
  ['refused, then undone', [false, true], false, 1],
  ['refused, undone, then repeated', [false, true, true], true, 1],
  ['stored, but its undo was refused', [true, null], true, 1],
  ['refused three times', [false, false, false], false, 3],
])(
  'shows the stored state if an optimistic change was %s',
  async (_, writeResults, expectedState, messages) => {
    const toastHandler = jest.fn();
    setToastHandler(toastHandler);
    const change = createOptimisticWrite();
    let liked = false;
    const results = writeResults.map((writeResult) => {
      const before = liked;
      return change({
        apply: () => (liked = !before),
        write: async () => writeResult,
        undo: () => (liked = before),
        message: 'Could not save',
      });
    });
    expect(liked).toBe(writeResults.length % 2 === 1);
    await Promise.all(results);
    expect([liked, toastHandler.mock.calls.length]).toEqual([expectedState, messages]);
    setToastHandler(null);
  },
);

test("shows the backend's reason for a refusal", async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  const toastHandler = jest.fn();
  setToastHandler(toastHandler);
  const no = { message: 'permission denied: this event was called off', code: '42501' };
  const write = () => callStore('test', async () => ({ data: null, error: no }));
  await createOptimisticWrite()({ apply() {}, undo() {}, write, message: 'Could not save' });
  expect(toastHandler.mock.calls).toEqual([['This event was called off.', 'error']]);
  setToastHandler(null);
});
