import { act, renderHook } from '@testing-library/react-native';
import type { WriteResult } from '../../core/backend/requests';
import { setToastHandler } from '../../core/toast';
import { BROADCAST_DELAY_MS } from './broadcasts';
import { useChoices } from './useChoices';
import { useToggles } from './useToggles';

test('applies broadcast counts unless a tap is pending', async () => {
  jest.useFakeTimers();
  let store = (_: WriteResult<never>) => {};
  const { result } = renderHook(() =>
    useToggles({
      subject: 'night',
      read: async () => ({ counts: { fire: 4 }, mine: [] as string[] }),
      write: () => new Promise((resolve) => (store = resolve)),
    }),
  );
  const told = (fire: number) => {
    let isTaken = false;
    act(() => {
      isTaken = result.current.applyUpdate((loaded) => ({ ...loaded, counts: { fire } }));
    });
    return [isTaken, result.current.count('fire'), result.current.isOn('fire')];
  };
  expect(told(5)).toEqual([false, 0, false]);
  await act(async () => {});
  expect(told(5)).toEqual([true, 5, false]);

  await act(async () => void result.current.toggle('fire'));
  expect(told(6)).toEqual([false, 6, true]);
  await act(async () => store({ isStored: true }));
  expect(told(9)).toEqual([false, 6, true]);
  jest.advanceTimersByTime(BROADCAST_DELAY_MS);
  expect(told(9)).toEqual([true, 9, true]);

  await act(async () => void result.current.toggle('fire'));
  expect(result.current.count('fire')).toBe(8);
  await act(async () => store({ isStored: true }));
  jest.advanceTimersByTime(BROADCAST_DELAY_MS);
  expect(told(8)).toEqual([true, 8, false]);
  jest.useRealTimers();
});

test("doesn't count a switch twice that another device turned on", async () => {
  const { result } = renderHook(() =>
    useToggles({
      subject: 'song',
      read: async () => ({ counts: { moon: 17 }, mine: [] as string[] }),
      write: async (_, on) => ({ isStored: true, data: on ? 17 : 16 }),
    }),
  );
  const countAndState = () => [result.current.count('moon'), result.current.isOn('moon')];
  await act(async () => {});
  await act(async () => void result.current.toggle('moon'));
  expect(countAndState()).toEqual([17, true]);
  await act(async () => void result.current.toggle('moon'));
  expect(countAndState()).toEqual([16, false]);
});

test('treats a tap as stored when only the response is lost', async () => {
  const told: string[] = [];
  setToastHandler((message) => told.push(message));
  let mine: string[] = [];
  let isReached = true;
  const { result } = renderHook(() =>
    useToggles({
      subject: 'likes',
      read: async () => ({ counts: { fire: mine.length }, mine }),
      async write(key, on) {
        if (isReached) mine = on ? [key] : [];
        return { isStored: undefined };
      },
    }),
  );
  await act(async () => {});
  for (const expected of [true, false]) {
    await act(async () => expect(await result.current.toggle('fire')).toBe(true));
    expect([result.current.isOn('fire'), told]).toEqual([expected, []]);
  }
  isReached = false;
  await act(async () => expect(await result.current.toggle('fire')).toBe(false));
  expect([result.current.isOn('fire'), told.length]).toEqual([false, 1]);
});

test('shows a choice as stored when only the response is lost', async () => {
  let choice: string | null = null;
  const { result } = renderHook(() =>
    useChoices({
      subject: 'crowd',
      read: async () => ({ level: { totals: choice ? { [choice]: 1 } : {}, choice } }),
      async write(_, level) {
        choice = level;
        await new Promise((resolve) => setTimeout(resolve, 2));
        return { isStored: undefined };
      },
    }),
  );
  await act(async () => {});
  await act(async () => expect(await result.current.choose('level', 'busy')).toBe(true));
  expect(result.current.questions?.level).toEqual({ totals: { busy: 1 }, choice: 'busy' });
});
