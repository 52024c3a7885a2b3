import { act, fireEvent, renderHook, screen } from '@testing-library/react-native';
import { watchRowChanges } from '../../core/backend/useRowChanges';
import { storage } from '../../core/store/storage';
import { MessageManager } from '../../data/messages/messageManager';
import { SEND_FAILED } from '../../data/messages/sendMessage';
import { NotificationManager } from '../../data/notifications/notificationManager';
import { NotificationService } from '../../data/notifications/notificationService';
import type { Event } from '../../data/records';
import * as push from '../../device/push';
import { SoundFX } from '../../device/soundFx';
import { renderInApp } from '../../ui/testing';
import { openConversation, openScreen, registerScreens, screenStack } from '../screens';
import { useNotificationResponses } from './useNotificationResponses';
import { useNotifications } from './useNotifications';

let mockAllowed = true;
jest.mock('../../device/push', () => ({
  ...jest.requireActual('../../device/push.web'),
  watchPushResponses: jest.fn(() => () => {}),
  areNotificationsAllowed: async () => mockAllowed,
  requestPushToken: jest.fn(async () => null),
}));
jest.mock('../../core/backend/useRowChanges', () => ({ watchRowChanges: jest.fn(() => () => {}) }));
let mockAuth: {
  user: { id: string } | null;
  profile?: { id: string; push_token: string | null };
  loading: boolean;
};
jest.mock('../session/useAuth', () => ({ useAuth: () => mockAuth }));

const opened = jest.fn();
const kept = { discard: jest.fn(), sendLater: jest.fn() };
const keepReply = jest.fn(async () => kept);
const send = jest.spyOn(MessageManager, 'send');
const watch = push.watchPushResponses as jest.Mock;
const register = jest.spyOn(NotificationService, 'registerForPush').mockResolvedValue(null);
jest.spyOn(NotificationService, 'sendEventDayNotifications').mockResolvedValue();
jest.spyOn(NotificationService, 'watchTokenRefresh').mockReturnValue(() => {});

function Navigator({ isFeedShown = true }) {
  useNotifications({ isFeedShown, onNavigate: opened, saveUnsentReply: keepReply });
  return null;
}

beforeEach(() => jest.clearAllMocks());

const message = { type: 'message', sender_id: 'thabo' };
test.each([
  ['a reply is sent', 'lebo', message, 'On my way', ['lebo', 'thabo', 'On my way'], 'Reply sent! 💬'],
  [
    'a refused reply shows an error',
    'lebo',
    message,
    'no',
    ['lebo', 'thabo', 'no'],
    'Could not send reply: Wait.',
  ],
  ['a reply without a recipient is dropped', 'lebo', { type: 'message' }, 'Hi', null, null],
  [
    'a reply after signing out is not sent',
    null,
    message,
    'Hi',
    null,
    'You are signed out, so your reply was not sent.',
  ],
  [
    'a reply for another account is not sent',
    'lebo',
    { ...message, recipient_id: 'ann' },
    'Hi',
    null,
    'That Ping was for another account.',
  ],
])('notification reply: %s', async (_, userId, data, reply, expectedArgs, toast) => {
  mockAuth = { user: userId ? { id: userId } : null, loading: false };
  send.mockImplementation(async (_from, _to, text) => {
    if (text === 'no') throw new Error('Wait.');
    return {} as never;
  });
  await renderInApp(<Navigator />);
  await act(async () => watch.mock.lastCall[0]({ reply, data }));
  if (expectedArgs) expect(send).toHaveBeenCalledWith(...expectedArgs, expect.anything());
  else expect(send).not.toHaveBeenCalled();
  if (toast) expect(screen.getByText(toast)).toBeTruthy();
  else expect(screen.queryByRole('status')).toBeNull();
  expect(opened).not.toHaveBeenCalled();
});

test('keeps a reply on the device until it is sent', async () => {
  mockAuth = { user: { id: 'lebo' }, loading: false };
  let arrive = () => {};
  send.mockReturnValueOnce(new Promise((resolve) => (arrive = () => resolve({} as never))));
  send.mockRejectedValueOnce(new Error(SEND_FAILED));
  await renderInApp(<Navigator />);
  const reply = () => act(async () => watch.mock.lastCall[0]({ reply: 'Gate B', data: message }));
  await reply();
  const id = send.mock.lastCall![3]!._pregenId;
  expect(keepReply).toHaveBeenCalledWith('lebo', 'thabo', { id, body: 'Gate B' });
  expect(kept.discard).not.toHaveBeenCalled();
  await act(async () => arrive());
  expect(kept.discard).toHaveBeenCalledTimes(1);
  await reply();
  expect([kept.discard, kept.sendLater].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});

test('handles a tap that started the app once the session is known', async () => {
  mockAuth = { user: null, loading: true };
  const { rerender } = await renderInApp(<Navigator />);
  expect(watch).not.toHaveBeenCalled();
  mockAuth = { user: { id: 'lebo' }, loading: true };
  await act(async () => rerender(<Navigator />));
  mockAuth = { user: { id: 'lebo' }, loading: false };
  await act(async () => rerender(<Navigator />));
  expect(watch).toHaveBeenCalledTimes(1);
  expect(register).toHaveBeenCalledTimes(1);
  act(() => watch.mock.lastCall[0]({ reply: null, data: { event_id: 'e1' } }));
  expect(opened).toHaveBeenCalledWith('event', { event_id: 'e1' });
});

test('registers the phone again when the user returns to it', async () => {
  await storage.set('zuzez_push_address', 'phone');
  const comeBack = (push_token: string) => {
    mockAuth = { user: { id: 'lebo' }, profile: { id: 'lebo', push_token }, loading: false };
    return <Navigator />;
  };
  const { rerender } = await renderInApp(comeBack('phone'));
  expect(register).toHaveBeenCalledTimes(1);
  await act(async () => rerender(comeBack('tablet')));
  expect(register).toHaveBeenCalledTimes(2);
});

test("isSilenced follows the phone's notification settings", async () => {
  await storage.set('zuzez_push_address', 'phone');
  const isSilenced = () => Promise.all(['phone', 'tablet'].map(NotificationService.isSilenced));
  expect(await isSilenced()).toEqual([false, false]);
  mockAllowed = false;
  expect(await isSilenced()).toEqual([true, false]);
  mockAllowed = true;
});

test('sends replies while locked and opens taps after unlocking', async () => {
  mockAuth = { user: { id: 'lebo' }, loading: false };
  send.mockResolvedValue({} as never);
  const locked = await renderHook(() => useNotificationResponses({}));
  await act(async () => watch.mock.lastCall[0]({ reply: 'Gate B', data: message }));
  expect(send).toHaveBeenCalledWith('lebo', 'thabo', 'Gate B', expect.anything());
  await act(async () => watch.mock.lastCall[0]({ reply: null, data: { event_id: 'e1' } }));
  await act(async () => locked.unmount());
  await renderInApp(<Navigator />);
  expect(opened.mock.calls).toEqual([['event', { event_id: 'e1' }]]);
});

test.each([
  ['is marked as read', 'lebo', 1],
  ['stays unread for another account', 'ann', 0],
])('tapped notification: %s', async (_, recipient_id, times) => {
  mockAuth = { user: { id: 'lebo' }, loading: false };
  const markRead = jest.spyOn(NotificationManager, 'markRead').mockResolvedValue(true);
  await renderInApp(<Navigator />);
  const data = { notice_id: 'n1', event_id: 'e1', recipient_id };
  act(() => watch.mock.lastCall[0]({ reply: null, data }));
  expect(opened).toHaveBeenCalledWith('event', { event_id: 'e1' });
  expect(markRead.mock.calls).toEqual(Array(times).fill(['n1']));
});

test('plays one sound per message, none in its open conversation', async () => {
  mockAuth = { user: { id: 'lebo' }, loading: false };
  registerScreens({ conversation: async () => ({ default: () => null }) });
  const play = jest.spyOn(SoundFX, 'play').mockReturnValue();
  await renderInApp(<Navigator />);
  const [insert] = (watchRowChanges as jest.Mock).mock.lastCall[1];
  const ring = (actor_id: string, body: string) =>
    act(async () =>
      insert.onRow({ new: { id: body, type: 'message', title: 'New Message', body, actor_id } }),
    );

  openConversation({ id: 'thabo' });
  await ring('thabo', 'Read already');
  expect(play).not.toHaveBeenCalled();
  await ring('naledi', 'Taxi at five?');
  screenStack.closeAll();
  expect(play).toHaveBeenCalledTimes(1);
  expect(screen.getByRole('status')).toHaveTextContent('💬 New message in Rezuva Vo');
});

test("shows event updates as a toast only if the page doesn't", async () => {
  mockAuth = { user: { id: 'lebo' }, loading: false };
  registerScreens({ event: async () => ({ default: () => null }) });
  await renderInApp(<Navigator />);
  const [insert] = (watchRowChanges as jest.Mock).mock.lastCall[1];
  const say = (title: string, data: object) =>
    act(async () =>
      insert.onRow({ new: { id: title, type: 'event_update', event_id: 'e1', title, body: 'Look', data } }),
    );
  openScreen('event', { event: { id: 'e1' } as Event });
  await say('News', {});
  expect(screen.queryByRole('alert')).toBeNull();
  await say('Safety', { is_page_closed: true });
  // Warnings aren't dismissed when the user touches the screen.
  expect(screen.getByRole('alert')).toHaveTextContent('Safety: Look');
  screenStack.closeAll();
});

test.each([
  ['event_update', 'Leave by the north gate', { is_urgent: true }],
  ['lift_off', 'Nobody takes you along', {}],
])("doesn't dismiss an urgent %s toast on touch", async (type, body, data) => {
  mockAuth = { user: { id: 'lebo' }, loading: false };
  await renderInApp(<Navigator />);
  const [insert] = (watchRowChanges as jest.Mock).mock.lastCall[1];
  await act(async () =>
    insert.onRow({ new: { id: body, type, event_id: 'e1', title: 'Night', body, data } }),
  );
  expect(screen.getByRole('alert')).toHaveTextContent(new RegExp(body));
});

test('shows a correction silently after the first announcement', async () => {
  mockAuth = { user: { id: 'lebo' }, loading: false };
  const play = jest.spyOn(SoundFX, 'play').mockReturnValue();
  await renderInApp(<Navigator />);
  const [insert] = (watchRowChanges as jest.Mock).mock.lastCall[1];
  const move = async (event_id: string, body: string, is_silent: boolean) => {
    const notice = { id: body, type: 'event_changed', event_id, title: 'New place', body, is_silent };
    await act(async () => insert.onRow({ new: notice }));
    await act(async () => {
      const close = screen.queryByLabelText('Dismiss');
      if (!close) return;
      toasts.push(screen.getByRole('alert').props.children);
      fireEvent.press(close);
    });
    await act(async () => void (await new Promise((go) => setTimeout(go, 300))));
  };
  const toasts: string[] = [];
  await move('e1', 'At 3 Juta Street', false);
  await move('e1', 'At 30 Juta Street', true);
  await move('e2', 'One of three nights', true);
  expect(toasts).toEqual(['At 3 Juta Street', 'At 30 Juta Street']);
  expect(play).toHaveBeenCalledTimes(1);
});

test('delays the weekly digest until the feed is visible', async () => {
  mockAuth = { user: { id: 'lebo' }, loading: false };
  registerScreens({ eventTools: async () => ({ default: () => null }) });
  jest.spyOn(SoundFX, 'play').mockReturnValue();
  const { rerender } = await renderInApp(<Navigator isFeedShown={false} />);
  const [insert] = (watchRowChanges as jest.Mock).mock.lastCall[1];
  const title = 'You missed 3 yolvs near you';
  await act(async () => insert.onRow({ new: { id: 'd1', type: 'missed_digest', title, data: {} } }));
  const isShown = () => !!screen.queryByText(new RegExp(title));
  expect(isShown()).toBe(false);
  await act(async () => void openScreen('eventTools', { event: { id: 'e1' } as Event }));
  await act(async () => rerender(<Navigator />));
  expect(isShown()).toBe(false);
  await act(async () => screenStack.closeAll());
  expect(isShown()).toBe(true);
});

test('requests a push token once notifications are allowed', async () => {
  const comeBack = () => {
    mockAuth = { user: { id: 'lebo' }, profile: { id: 'lebo', push_token: null }, loading: false };
    return <Navigator />;
  };
  mockAllowed = false;
  register.mockRestore();
  const { rerender } = await renderInApp(comeBack());
  await act(async () => rerender(comeBack()));
  expect(push.requestPushToken).toHaveBeenCalledTimes(1);
  mockAllowed = true;
  await act(async () => rerender(comeBack()));
  expect(push.requestPushToken).toHaveBeenCalledTimes(2);
});
