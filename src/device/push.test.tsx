import * as Notifications from 'expo-notifications';
import { type PushAnswer, watchPushes } from './push';

jest.mock('expo-notifications', () => ({
  addNotificationResponseReceivedListener: jest.fn(() => ({ remove() {} })),
  getLastNotificationResponse: jest.fn(() => null),
  clearLastNotificationResponse: jest.fn(),
}));

const response = (identifier: string, more: object = {}) => ({
  actionIdentifier: 'expo.modules.notifications.actions.DEFAULT',
  notification: { request: { identifier, content: { data: { event_id: identifier } } } },
  ...more,
});

test('an answer is told once, also the one that started the app; a reply comes with its text', async () => {
  const early = response('a');
  (Notifications.getLastNotificationResponse as jest.Mock).mockReturnValueOnce(early);
  const answers: PushAnswer[] = [];
  watchPushes((answer) => answers.push(answer));
  await new Promise(setImmediate);
  const [[tell]] = (Notifications.addNotificationResponseReceivedListener as jest.Mock).mock.calls;
  tell(early);
  tell(response('b', { actionIdentifier: 'reply', userText: ' On my way ' }));
  tell(response('c', { actionIdentifier: 'reply', userText: '  ' }));
  tell(early);
  expect(answers).toEqual([
    { reply: null, data: { event_id: 'a' } },
    { reply: 'On my way', data: { event_id: 'b' } },
    { reply: null, data: { event_id: 'c' } },
    { reply: null, data: { event_id: 'a' } },
  ]);
  // Otherwise the next start would open it again.
  expect(Notifications.clearLastNotificationResponse).toHaveBeenCalledTimes(4);
});

test('the notice that started the app does not open again when the phone starts it anew', async () => {
  (Notifications.getLastNotificationResponse as jest.Mock).mockReturnValue(response('yesterday'));
  const answered = jest.fn();
  for (let start = 0; start < 2; start++) {
    watchPushes(answered)();
    watchPushes(answered);
    await new Promise(setImmediate);
  }
  (Notifications.getLastNotificationResponse as jest.Mock).mockReturnValue(null);
  expect(answered).toHaveBeenCalledTimes(1);
});

test('a notice that took the place of the one that started the app is heard too', async () => {
  const at = (date: number) => {
    const { notification, ...rest } = response('event_e1');
    return { ...rest, notification: { ...notification, date } };
  };
  (Notifications.getLastNotificationResponse as jest.Mock).mockReturnValueOnce(at(1));
  const answered = jest.fn();
  watchPushes(answered);
  await new Promise(setImmediate);
  (Notifications.addNotificationResponseReceivedListener as jest.Mock).mock.lastCall[0](at(2));
  expect(answered).toHaveBeenCalledTimes(2);
});
