/*
 * Tests the room hook with a stubbed ChatManager: that it keeps loading when blocked writers leave
 * too little to show, and that it asks again for a writer whose first request brought nothing.
 * Results are read from the thread the hook returns, after act has let pending promises and
 * effects settle.
 */
import { act, renderHook } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { requestsRecovered } from '../../core/backend/connectionSignals';
import { ChatManager, type ChatMessage } from '../../data/messages/chatManager';
import { AuthContext, type AuthState } from '../../shell/session/useAuth';
import { useChatRoom } from './useChatRoom';

// Replaces the broadcasts with a subscription that does nothing; it still returns a function
// because the subscriber expects one for its cleanup.
jest.mock('../../data/events/eventBroadcasts', () => ({ watchEventBroadcasts: () => () => {} }));

const wrapper = ({ children }: { children: ReactNode }) => (
  <AuthContext value={{ user: { id: 'me' }, profile: null } as AuthState}>{children}</AuthContext>
);

// The newest 150 of 180 messages are silenced. Pages of 60 end at 60, 120 and 180, so only the
// third brings visible ones, and exactly the 30 that stop the loading.
test('loads older messages when a blocked writer fills the room', async () => {
  const createMessage = (_: unknown, at: number) => {
    const writer = at < 150 ? 'pest' : 'lebo';
    // A higher index means an older message, one second apart, so the array is already newest
    // first as the pages must be.
    const created_at = new Date(Date.UTC(2027, 2, 7, 20) - at * 1000).toISOString();
    return { id: `line ${at}`, writer, created_at, profiles: { is_silenced: at < 150 } } as ChatMessage;
  };
  const storedMessages = Array.from({ length: 180 }, createMessage);
  jest.spyOn(ChatManager, 'readPinned').mockResolvedValue(null);
  jest.spyOn(ChatManager, 'subscribe').mockReturnValue(() => {});
  jest.spyOn(ChatManager, 'fetchMessages').mockImplementation(async (_, size = 60, after) => {
    const from = after ? storedMessages.findIndex(({ id }) => id === after.id) + 1 : 0;
    return storedMessages.slice(from, from + size);
  });
  const { result } = renderHook(() => useChatRoom('party'), { wrapper });
  // Each round lets one load finish and its effect start the next; six leave room beyond the three
  // pages needed.
  for (let page = 0; page < 6; page++) await act(async () => {});
  // Reversed because the thread lists the oldest message first.
  expect(result.current.thread.messages.map(({ id }) => id)).toEqual(
    storedMessages
      .slice(150)
      .reverse()
      .map(({ id }) => id),
  );
});

test('fetches a writer again after a connection loss', async () => {
  jest.useFakeTimers();
  jest.spyOn(ChatManager, 'readPinned').mockResolvedValue(null);
  jest.spyOn(ChatManager, 'fetchMessages').mockResolvedValue([]);
  const subscribe = jest.spyOn(ChatManager, 'subscribe').mockReturnValue(() => {});
  // Null stands for a request that failed, so the writer remains unknown.
  const read = jest.spyOn(ChatManager, 'readWriters').mockResolvedValue(null);
  const { result } = renderHook(() => useChatRoom('yard'), { wrapper });
  await act(async () => {});
  // Takes the handler the hook registered, to play the part of the live channel.
  const [, { onMessage }] = subscribe.mock.lastCall!;
  const createMessage = {
    id: 'first',
    message: 'First time here!',
    writer: 'kea',
    reply_to: null,
    pinned: false,
  };
  await act(async () => onMessage({ ...createMessage, created_at: new Date().toISOString() }));
  await act(() => jest.advanceTimersByTimeAsync(1000));
  expect(read).toHaveBeenCalledTimes(1);
  read.mockResolvedValue([{ writer: 'kea', profiles: { username: 'kea' } as ChatMessage['profiles'] }]);
  // The recovered connection alone must trigger the second request; no new message arrives.
  await act(async () => requestsRecovered.emit());
  await act(() => jest.advanceTimersByTimeAsync(1000));
  expect(result.current.thread.writers).toMatchObject({ kea: { name: 'kea' } });
  await act(async () => requestsRecovered.emit());
  await act(() => jest.advanceTimersByTimeAsync(1000));
  // Still two: a writer who is known by now isn't requested on a further recovery.
  expect(read).toHaveBeenCalledTimes(2);
});
