/*
 * Drives the whole conversation view with an in-memory room and a real outbox whose delivery is
 * mocked. Sending goes from the input to the outbox and then to `deliver`, which puts the message
 * into the room, and the room's watchers render it again. Room and outbox are shared by all tests,
 * so messages stay from one test to the next unless a test takes them down first.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { Activity, useSyncExternalStore } from 'react';
import { AccessibilityInfo } from 'react-native';
import { createOutbox, useUnsentEntries } from '../../data/kit/outbox';
import { renderInApp } from '../../ui/testing';
import { ThreadView } from './ThreadView';
import { appendUnsent, type MessageWriter, type Thread, type ThreadMessage } from './thread';

// The same user id under which the test thread posts and reads its unsent messages.
jest.mock('../../core/backend/currentUser', () => ({ currentUserId: async () => 'thandi' }));
jest.mock('../../core/backend/ownProfileRow', () => ({ recentOwnProfileRow: async () => null }));
// Jest has no layout, so give each row a size.
require('@shopify/flash-list/jestSetup');
const { default: native } = require('@react-native/jest-preset/jest/MockNativeMethods');

/** In-memory room: messages, and the writers behind their ids. */
function createRoom() {
  let state = { messages: [] as ThreadMessage[], writers: {} as Record<string, MessageWriter> };
  const watchers = new Set<() => void>();
  const show = (next: Partial<typeof state>) => {
    // State is replaced and not mutated, because `useSyncExternalStore` compares snapshots by
    // identity and would miss a change made in place.
    state = { ...state, ...next };
    for (const watcher of watchers) watcher();
  };
  return {
    now: () => state,
    watch(watcher: () => void) {
      watchers.add(watcher);
      return () => void watchers.delete(watcher);
    },
    // The body doubles as the id, so tests can name a parent by its text. The minute is the number
    // of messages so far: the third one is written at 22:02 and sorts after the second. `more` can
    // override any of it.
    hear(sender_id: string, body: string, more: Partial<ThreadMessage> = {}) {
      const created_at = new Date(2027, 0, 8, 22, state.messages.length).toISOString();
      const message = { id: body, sender_id, body, parent_id: null, created_at, ...more };
      show({ messages: [...state.messages, message] });
      return message;
    },
    name: (id: string, writer: MessageWriter) => show({ writers: { ...state.writers, [id]: writer } }),
    // Writers stay known, just the messages go.
    takeAllDown: () => show({ messages: [] }),
    takeDown: (body: string) => show({ messages: state.messages.filter((message) => message.body !== body) }),
  };
}

const room = createRoom();
const deliver = jest.fn();
let written = 0;
const outbox = createOutbox<Pick<ThreadMessage, 'sender_id' | 'body' | 'parent_id'>, ThreadMessage>({
  name: 'room',
  deliver,
  find: async ({ id }) => room.now().messages.find((message) => message.id === id) ?? null,
});

function Room() {
  const { messages, writers } = useSyncExternalStore(room.watch, room.now);
  const unsent = useUnsentEntries(outbox, 'thandi');
  // The viewer writes as `w1` in the room, while the outbox keeps entries under the account
  // `thandi`.
  const thread: Thread = {
    me: 'w1',
    label: 'Messages of the room',
    isRoom: true,
    writers,
    messages: appendUnsent<ThreadMessage>(messages, unsent),
    state: 'ready',
    hasOlder: false,
    loadOlder() {},
    reload() {},
    input: { isOpen: true, placeholder: 'Say something...', maxLength: 500 },
    // Counting up gives every new message its own id, and an id passed by the caller is kept.
    send: (body, { replyTo = null, id = `line ${written++}` }) =>
      void outbox.post('thandi', { id, sender_id: 'w1', body, parent_id: replyTo }),
    retry: outbox.retry,
    returnToDraft: outbox.withdraw,
  };
  return (
    <ThreadView
      thread={thread}
      draftKey="draft:room"
      empty={{ icon: 'message-circle', title: 'No messages yet.' }}
      actionsFor={({ body }) => [{ title: 'Delete', icon: 'trash-2', onPress: () => room.takeDown(body!) }]}
    />
  );
}

/**
 * Counts how often a name is rendered, including names that screen readers skip because the message's label
 * contains them.
 */
const named = (name: string) => screen.queryAllByText(name, { includeHiddenElements: true }).length;
const hear = (...args: Parameters<typeof room.hear>) => act(async () => void room.hear(...args));
/**
 * The pattern has to match exactly one message, since `getByLabelText` throws on several.
 */
const openMenu = async (name: RegExp) => {
  await act(async () => void fireEvent(screen.getByLabelText(name), 'longPress', {}));
};
const press = (name: string) => act(async () => void fireEvent.press(screen.getByLabelText(name)));
/**
 * Typing comes first because the send button is disabled while the input is blank.
 */
const write = async (text: string) => {
  fireEvent.changeText(screen.getByLabelText('Message'), text);
  await press('Send');
};

beforeEach(() => {
  // Nothing is measured natively under Jest, so every view reports the same box: x 16, y 200,
  // width 200, height 60.
  native.measureInWindow.mockImplementation((callback: (...box: number[]) => void) =>
    callback(16, 200, 200, 60),
  );
  // Delivery stores the message under the id it had in the outbox, so that `find` can recognize it
  // there.
  deliver.mockImplementation(async ({ id, body, parent_id }) => room.hear('w1', body, { id, parent_id }));
});

test('groups messages by writer and updates replies when one is deleted', async () => {
  await renderInApp(<Room />);
  expect(screen.getByText('No messages yet.')).toBeTruthy();
  await act(async () => room.name('w2', { name: 'naledi', isModerator: true }));
  await hear('w2', 'Phone found at the bar');
  await hear('w2', 'Name the wallpaper');
  // Two messages in a row show name and badge once, yet each keeps the writer and role in its own
  // label for screen readers.
  expect([named('naledi'), named('Moderator')]).toEqual([1, 1]);
  expect(screen.getAllByLabelText(/^naledi, moderator: /)).toHaveLength(2);

  // A writer's name can arrive after the message.
  await hear('w3', 'My dog in a shirt', { parent_id: 'Phone found at the bar' });
  expect(named('kagiso')).toBe(0);
  await act(async () => room.name('w3', { name: 'kagiso' }));
  expect(named('kagiso')).toBe(1);
  expect(screen.getByLabelText('@naledi: Phone found at the bar')).toBeTruthy();

  await openMenu(/^kagiso: My dog/);
  await press('Reply');
  expect(screen.getByText('Replying to @kagiso')).toBeTruthy();
  await write('Best wallpaper');
  // The entry leaves the outbox once delivery is done, so the room is checked after that.
  await waitFor(() => expect(outbox.all()).toEqual([]));
  expect(room.now().messages.at(-1)).toMatchObject({
    body: 'Best wallpaper',
    parent_id: 'My dog in a shirt',
  });
  // `w1` was never named in the room, so "You" has to come from the thread's `me`.
  expect(screen.getByLabelText(/^You: Best wallpaper/)).toBeTruthy();
  expect(screen.getByLabelText('@kagiso: My dog in a shirt')).toBeTruthy();

  // A removed message also disappears from replies and from the current draft.
  await openMenu(/^kagiso: My dog/);
  await press('Reply');
  await openMenu(/^kagiso: My dog/);
  await press('Delete');
  // The reply "Best wallpaper" is still there, so this also proves that its quote of the deleted
  // message is gone.
  expect(screen.queryByText(/My dog/)).toBeNull();
  expect(screen.queryByText(/^Replying to/)).toBeNull();
});

test('announces the first message of a busy room, then only counts', async () => {
  const announce = jest.mocked(AccessibilityInfo.announceForAccessibility).mockClear();
  await act(async () => {
    room.takeAllDown();
    room.name('w2', { name: 'naledi' });
  });
  // Arrives before the view is rendered, so it must be missing from the announcements below.
  await hear('w2', 'Already here');
  const roomIn = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <Room />
    </Activity>
  );
  const { rerender } = await renderInApp(roomIn('visible'));
  jest.useFakeTimers();
  // The first of the three is read out in full. The other two fall into the busy time after it and
  // become "2 new messages".
  for (const text of ['Doors open', 'Come in', 'No, the other door']) await hear('w2', text);
  for (const ms of [20_000, 20_000]) await act(async () => jest.advanceTimersByTime(ms));
  await hear('w2', 'Quiet now');
  // Simulates locking and unlocking the app.
  for (const mode of ['hidden', 'visible'] as const) {
    // A hidden `Activity` cleans up its effects and runs them again when visible. "Quiet now" must
    // not be announced a second time by that.
    await act(async () => rerender(roomIn(mode)));
    await act(async () => jest.advanceTimersByTime(60_000));
  }
  await hear('w2', 'Last round');
  await act(async () => jest.advanceTimersByTime(60_000));
  jest.useRealTimers();
  // The announcement is cleared after the pause, because its writer may switch to ghost mode.
  expect(screen.queryByText(/^naledi: /, { includeHiddenElements: true })).toBeNull();
  expect(announce.mock.calls.map(([text]) => text)).toEqual([
    expect.stringMatching(/^naledi: Doors open/),
    '2 new messages',
    expect.stringMatching(/^naledi: Quiet now/),
    expect.stringMatching(/^naledi: Last round/),
  ]);
});

test('changes "Today" to "Yesterday" at midnight', async () => {
  await act(async () => room.takeAllDown());
  // The room is empty here, so the next message gets 22:00 on this same day.
  jest.useFakeTimers({ now: new Date(2027, 0, 8, 23, 59) });
  await hear('w2', 'Taxi at one?');
  await renderInApp(<Room />);
  // FlashList renders its rows one frame later.
  await act(async () => jest.advanceTimersByTime(100));
  expect(screen.getByText('Today')).toBeTruthy();
  // Two minutes take the clock from 23:59 to 00:01 on the next day.
  await act(async () => jest.advanceTimersByTime(120_000));
  // The default time would lie on the evening before, so the current one is passed to get a
  // message under "Today".
  await hear('w2', 'It is here', { created_at: new Date().toISOString() });
  jest.useRealTimers();
  // Matching against one empty object each checks that there is exactly one heading of either
  // kind.
  expect([screen.getAllByText('Yesterday'), screen.getAllByText('Today')]).toMatchObject([[{}], [{}]]);
});

test('shows why sending failed and returns the text to the input', async () => {
  await renderInApp(<Room />);
  // Rejects a single time. The second attempt falls back to the delivery set in `beforeEach`.
  deliver.mockRejectedValueOnce(new Error('Too many requests.'));
  await write('One too many');
  expect(await screen.findByText('Too many requests.')).toBeTruthy();
  await press('Take back into the input');
  expect(screen.queryByText('Too many requests.')).toBeNull();
  // Taking the message back removes the failed entry from the list and restores its text, which
  // can then be sent as it is.
  expect(screen.getByLabelText('Message').props.value).toBe('One too many');
  await press('Send');
  await waitFor(() => expect(room.now().messages.at(-1)?.body).toBe('One too many'));
});
