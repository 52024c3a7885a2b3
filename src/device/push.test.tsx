/*
 * Runs the push module against a fake `expo-notifications` and plays the system's part: tests take
 * the callbacks that the module registered out of the mocks and call them with made-up responses.
 * Mock calls and the stored launch id carry over between tests, which is why some tests clear a
 * mock or look at its last call only.
 */
import * as Notifications from 'expo-notifications';
import { runSignOutHandlers } from '../core/store/userSession';
import {
  dismissReadNotifications,
  type PushResponse,
  requestPushToken,
  setUpNotifications,
  watchPushResponses,
} from './push';

let mockPlatform = 'ios';
jest.mock('../core/settings/platform', () => ({
  get PLATFORM() {
    return mockPlatform;
  },
}));
jest.mock('expo-notifications', () => ({
  addNotificationResponseReceivedListener: jest.fn(() => ({ remove() {} })),
  getLastNotificationResponse: jest.fn(() => null),
  clearLastNotificationResponse: jest.fn(),
  getPresentedNotificationsAsync: jest.fn(async () => []),
  dismissNotificationAsync: jest.fn(async () => {}),
  dismissAllNotificationsAsync: jest.fn(async () => {}),
  setBadgeCountAsync: jest.fn(async () => true),
  setNotificationHandler: jest.fn(),
  setNotificationCategoryAsync: jest.fn(async () => {}),
  setNotificationChannelAsync: jest.fn(async () => {}),
  getPermissionsAsync: jest.fn(async () => ({ granted: true })),
  getExpoPushTokenAsync: jest.fn(async () => ({ data: 'ExponentPushToken[1]' })),
  AndroidImportance: { HIGH: 6, LOW: 4 },
}));

/**
 * A plain tap by default; `more` overrides top-level fields, such as the action and the reply
 * text. The identifier doubles as `event_id`, so results show which notification they came from.
 */
const response = (identifier: string, more: object = {}) => ({
  actionIdentifier: 'expo.modules.notifications.actions.DEFAULT',
  notification: { request: { identifier, content: { data: { event_id: identifier } } } },
  ...more,
});

test('reports each response once, including the launching one and reply texts', async () => {
  const early = response('a');
  (Notifications.getLastNotificationResponse as jest.Mock).mockReturnValueOnce(early);
  const responses: PushResponse[] = [];
  watchPushResponses((pushResponse) => responses.push(pushResponse));
  // The listener is registered only after the dynamic import and a storage read, so let those
  // promises settle first.
  await new Promise(setImmediate);
  const [[emit]] = (Notifications.addNotificationResponseReceivedListener as jest.Mock).mock.calls;
  // The system's repeat of the launching response, which must not be reported again. It also uses
  // up the check for repeats, so the same response emitted at the end counts as a new one.
  emit(early);
  emit(response('b', { actionIdentifier: 'reply', userText: ' On my way ' }));
  // A reply of spaces only is reported as null, like a tap, but its notification is still
  // dismissed because `userText` isn't empty.
  emit(response('c', { actionIdentifier: 'reply', userText: '  ' }));
  emit(early);
  expect(responses).toEqual([
    { reply: null, data: { event_id: 'a' } },
    { reply: 'On my way', data: { event_id: 'b' } },
    { reply: null, data: { event_id: 'c' } },
    { reply: null, data: { event_id: 'a' } },
  ]);
  // A response that isn't cleared would open the notification again at the next start.
  expect(Notifications.clearLastNotificationResponse).toHaveBeenCalledTimes(4);
  // Android shows the reply as "sending" until the notification is dismissed.
  expect((Notifications.dismissNotificationAsync as jest.Mock).mock.calls).toEqual([['b'], ['c']]);
});

test('doesn’t open the launching notification again after a restart', async () => {
  (Notifications.getLastNotificationResponse as jest.Mock).mockReturnValue(response('yesterday'));
  const answered = jest.fn();
  for (let start = 0; start < 2; start++) {
    // Unsubscribes before the module has loaded, so this call must neither report the response nor
    // store its id. Otherwise the next call would take it for an old one.
    watchPushResponses(answered)();
    watchPushResponses(answered);
    await new Promise(setImmediate);
  }
  // `mockReturnValue` lasts beyond this test, so reset it, or later watchers would find a
  // launching response again.
  (Notifications.getLastNotificationResponse as jest.Mock).mockReturnValue(null);
  // The first round stores the identifier and date of the launching notification. The second finds
  // the same pair in storage and only clears the response.
  expect(answered).toHaveBeenCalledTimes(1);
});

test('reports a newer notification that reuses the launching one’s identifier', async () => {
  // Sets the notification's date, the only thing that differs between the two responses here.
  const at = (date: number) => {
    const { notification, ...rest } = response('event_e1');
    return { ...rest, notification: { ...notification, date } };
  };
  (Notifications.getLastNotificationResponse as jest.Mock).mockReturnValueOnce(at(1));
  const answered = jest.fn();
  watchPushResponses(answered);
  await new Promise(setImmediate);
  // Takes the newest listener, because those of earlier tests are still among the mock's calls.
  (Notifications.addNotificationResponseReceivedListener as jest.Mock).mock.lastCall[0](at(2));
  expect(answered).toHaveBeenCalledTimes(2);
});

test('hides messages being read, and clears all notifications on sign-out', async () => {
  await setUpNotifications(({ event_id }) => event_id === 'read');
  // The handler decides what happens to a notification that arrives while the app is open; the
  // predicate passed above is asked each time.
  const { handleNotification } = (Notifications.setNotificationHandler as jest.Mock).mock.lastCall[0];
  const isListed = async (id: string) => (await handleNotification(response(id).notification)).shouldShowList;
  expect([await isListed('read'), await isListed('new')]).toEqual([false, true]);

  // Notifications that arrived before the app was opened are dismissed too.
  const rang = ['read', 'new'].map((id) => response(id).notification);
  (Notifications.getPresentedNotificationsAsync as jest.Mock).mockResolvedValueOnce(rang);
  (Notifications.dismissNotificationAsync as jest.Mock).mockClear();
  await dismissReadNotifications(({ event_id }) => event_id === 'read');
  expect((Notifications.dismissNotificationAsync as jest.Mock).mock.calls).toEqual([['read']]);

  // Android: notifications shown in the background contain only their tag.
  const sender = '00000000-0000-4000-8000-000000000001';
  // The sender id has 36 characters, the length that the module cuts out after `message-`. As the
  // data has no `type`, the module builds `type` and `sender_id` from the tag, and the predicate
  // can match them.
  const identifier = `expo-notifications://foreign_notifications?tag=message-${sender}-${sender}&id=0`;
  const unknown = {
    request: { identifier, content: { data: { 'android.title': 'New message' } } },
  };
  (Notifications.getPresentedNotificationsAsync as jest.Mock).mockResolvedValueOnce([unknown]);
  await dismissReadNotifications(({ type, sender_id }) => type === 'message' && sender_id === sender);
  expect(Notifications.dismissNotificationAsync).toHaveBeenLastCalledWith(identifier);

  // Up to here, notifications were dismissed one by one; only signing out may clear them all.
  expect(Notifications.dismissAllNotificationsAsync).not.toHaveBeenCalled();
  runSignOutHandlers();
  // The sign-out handler doesn't return its promise, so wait for the import and the calls after
  // it.
  await new Promise(setImmediate);
  expect(Notifications.dismissAllNotificationsAsync).toHaveBeenCalledTimes(1);
});

test('Android: notifications vibrate, and a reply opens the app', async () => {
  const opensForAnswer = async (system: string) => {
    mockPlatform = system;
    await setUpNotifications(() => false);
    // The second argument is the category's list of actions, and its first entry is the reply.
    const [, [{ options }]] = (Notifications.setNotificationCategoryAsync as jest.Mock).mock.lastCall;
    return options.opensAppToForeground;
  };
  expect([await opensForAnswer('android'), await opensForAnswer('ios')]).toEqual([true, false]);
  // The mock reports the permission as granted, so no prompt is needed before the token is
  // fetched.
  await requestPushToken();
  expect(Notifications.setNotificationChannelAsync).toHaveBeenCalledWith(
    'default',
    expect.objectContaining({ enableVibrate: true }),
  );
});
