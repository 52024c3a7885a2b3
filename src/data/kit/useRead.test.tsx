import { act, renderHook } from '@testing-library/react-native';
import { AppState, type AppStateStatus } from 'react-native';
import { useRead } from './useRead';

test('reports a failed read as an error and keeps the value', async () => {
  const resolvers: ((answer: string[] | undefined) => void)[] = [];
  const read = () => new Promise<string[] | undefined>((resolve) => resolvers.push(resolve));
  const { result, rerender } = renderHook(({ id }: { id: string }) => useRead(id, read), {
    initialProps: { id: 'a' },
  });
  const stateAndValue = () => [result.current.state, result.current.value];
  const respond = (at: number, value: string[] | undefined) => act(async () => resolvers[at](value));

  expect(stateAndValue()).toEqual(['loading', undefined]);
  await respond(0, undefined);
  expect(stateAndValue()).toEqual(['error', undefined]);
  act(() => result.current.reload());
  await respond(1, ['Thandi']);
  expect(stateAndValue()).toEqual(['ready', ['Thandi']]);
  act(() => result.current.reload());
  expect(stateAndValue()).toEqual(['loading', ['Thandi']]);
  await respond(2, undefined);
  expect(stateAndValue()).toEqual(['error', ['Thandi']]);

  // Changes arrive faster than a slow connection responds.
  for (let changes = 0; changes < 3; changes++) act(() => result.current.reload());
  await respond(3, ['Thandi', 'Sipho']);
  expect(stateAndValue()).toEqual(['loading', ['Thandi', 'Sipho']]);
  expect(resolvers.length).toBe(5);

  rerender({ id: 'b' });
  expect(stateAndValue()).toEqual(['loading', undefined]);
  await respond(4, ['Somebody of a']);
  await respond(5, []);
  expect(stateAndValue()).toEqual(['ready', []]);
});

test('replaces a request that hangs, repeatedly', async () => {
  jest.useFakeTimers();
  const read = jest.fn();
  const hang = () => new Promise<string>(() => {});
  read.mockImplementationOnce(hang);
  const { result } = renderHook(() => useRead<string>('a', read));
  for (const name of ['Thandi', 'Sipho', 'Lebo']) {
    act(() => result.current.reload());
    expect(read).toHaveBeenCalledTimes(1);
    read.mockResolvedValue(name);
    await act(() => jest.advanceTimersByTimeAsync(20_000));
    expect(result.current.value).toBe(name);
    read.mockClear().mockImplementationOnce(hang);
    act(() => result.current.reload());
  }
  jest.useRealTimers();
});

test('applies responses that take 30 seconds during frequent reloads', async () => {
  jest.useFakeTimers();
  const read = () => new Promise<string>((resolve) => setTimeout(resolve, 30_000, 'Thandi'));
  const { result } = renderHook(() => useRead('a', read));
  for (let seconds = 0; seconds < 120; seconds++) {
    act(() => result.current.reload());
    await act(() => jest.advanceTimersByTimeAsync(1000));
  }
  expect(result.current.value).toBe('Thandi');
  jest.useRealTimers();
});

test('retries a failed read when the app becomes active', async () => {
  const listeners: ((state: AppStateStatus) => void)[] = [];
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_event, listener) => {
    listeners.push(listener);
    return { remove() {} } as ReturnType<typeof AppState.addEventListener>;
  });
  const read = jest.fn<Promise<string[] | undefined>, []>(async () => undefined);
  const { result } = renderHook(() => useRead('a', read));
  const go = (state: AppStateStatus) =>
    act(async () => {
      for (const listener of listeners) listener(state);
    });
  await go('background');
  expect([result.current.state, read.mock.calls.length]).toEqual(['error', 1]);
  read.mockResolvedValue(['Thandi']);
  await go('active');
  await go('active');
  expect([result.current.value, read.mock.calls.length]).toEqual([['Thandi'], 2]);
});
