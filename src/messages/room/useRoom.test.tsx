/*
 * Runs the room hook against a stubbed `ChatManager`: one test pages past silenced writers, the
 * other retries a writer's profile that could not be read. The event news watcher does nothing and
 * the wrapper signs in as `me`, so lines and retries come just from what a test triggers.
 */
import { act, renderHook } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { shortBreak } from '../../core/backend/backAgain';
import { ChatManager, type ChatMessage } from '../../data/messages/chatManager';
import { AuthContext, type AuthState } from '../../shell/session/useAuth';
import { useRoom } from './useRoom';

jest.mock('../../data/events/eventNews', () => ({ watchEventNews: () => () => {} }));

const wrapper = ({ children }: { children: ReactNode }) => (
  <AuthContext value={{ user: { id: 'me' }, profile: null } as AuthState}>{children}</AuthContext>
);

test('whoever has blocked somebody who fills the room reads what others said before', async () => {
  // One line per second going back in time, so index 0 is the newest. Indexes 0 to 149 belong to
  // the silenced writer, 150 to 179 to the other one.
  const line = (_: unknown, at: number) => {
    const writer = at < 150 ? 'pest' : 'lebo';
    const created_at = new Date(Date.UTC(2027, 2, 7, 20) - at * 1000).toISOString();
    return { id: `line ${at}`, writer, created_at, profiles: { is_silenced: at < 150 } } as ChatMessage;
  };
  const stored = Array.from({ length: 180 }, line);
  jest.spyOn(ChatManager, 'readPinned').mockResolvedValue(null);
  jest.spyOn(ChatManager, 'subscribe').mockReturnValue(() => {});
  jest.spyOn(ChatManager, 'fetchMessages').mockImplementation(async (_, size = 60, after) => {
    const from = after ? stored.findIndex(({ id }) => id === after.id) + 1 : 0;
    return stored.slice(from, from + size);
  });
  const { result } = renderHook(() => useRoom('party'), { wrapper });
  // Pages end at indexes 59, 119 and 179, and the first two hold silenced lines alone. Each
  // further read starts from an effect, so the promises have to be flushed several times.
  for (let page = 0; page < 6; page++) await act(async () => {});
  expect(result.current.thread.messages.map(({ id }) => id)).toEqual(
    stored
      .slice(150)
      .reverse()
      .map(({ id }) => id),
  );
});

test('a new voice whose name could not be read in a moment without a line has it after that', async () => {
  jest.useFakeTimers();
  jest.spyOn(ChatManager, 'readPinned').mockResolvedValue(null);
  jest.spyOn(ChatManager, 'fetchMessages').mockResolvedValue([]);
  const subscribe = jest.spyOn(ChatManager, 'subscribe').mockReturnValue(() => {});
  const read = jest.spyOn(ChatManager, 'readWriters').mockResolvedValue(null);
  const { result } = renderHook(() => useRoom('yard'), { wrapper });
  await act(async () => {});
  const [, { onLine }] = subscribe.mock.lastCall!;
  const line = { id: 'first', message: 'First time here!', writer: 'kea', reply_to: null, pinned: false };
  // The unknown writer is queued and read after 100 to 600 ms, which the second below covers.
  await act(async () => onLine({ ...line, created_at: new Date().toISOString() }));
  await act(() => jest.advanceTimersByTimeAsync(1000));
  expect(read).toHaveBeenCalledTimes(1);
  read.mockResolvedValue([{ writer: 'kea', profiles: { username: 'kea' } as ChatMessage['profiles'] }]);
  await act(async () => shortBreak.tell());
  await act(() => jest.advanceTimersByTimeAsync(1000));
  expect(result.current.thread.writers).toMatchObject({ kea: { name: 'kea' } });
  // The retry emptied the list of missed writers, so another signal must not read again.
  await act(async () => shortBreak.tell());
  await act(() => jest.advanceTimersByTimeAsync(1000));
  expect(read).toHaveBeenCalledTimes(2);
});
