import type {
  DevicePushToken,
  EventSubscription,
  Notification,
  NotificationResponse,
} from 'expo-notifications';
import { PLATFORM } from '../core/settings/platform';
import { storage } from '../core/store/storage';
import { onSignOut } from '../core/store/userSession';
import { withSystemUi } from './systemUi';

const notifications = () => import('expo-notifications');

/**
 * The answer field under messages; while the app is open it tells of notices itself, and the system stays quiet. What
 * the user is reading is not kept for later.
 */
export async function setUpNotifications(isBeingRead: (data: PushResponse['data']) => boolean) {
  const { setNotificationHandler, setNotificationCategoryAsync } = await notifications();
  setNotificationHandler({
    handleNotification: async (notice) => ({
      shouldShowBanner: false,
      shouldShowList: !isBeingRead(notificationDataOf(notice)),
      shouldPlaySound: false,
      shouldSetBadge: true,
    }),
  });
  await setNotificationCategoryAsync('message_reply', [
    {
      identifier: 'reply',
      buttonTitle: 'Reply',
      // Android starts a closed app for an answer only to show it: otherwise the answer would be lost.
      options: { opensAppToForeground: PLATFORM === 'android' },
      textInput: { submitButtonTitle: 'Send', placeholder: 'Type reply...' },
    },
  ]);
}

/** The system rings for an app that nobody looks at. */
export const HAS_BACKGROUND_PUSH = true;

export const areNotificationsAllowed = async () =>
  (await (await notifications()).getPermissionsAsync()).granted;

/** The address of this device at the push service, after the permission question when it is open; null when refused. */
export async function requestPushToken(): Promise<string | null> {
  const module = await notifications();
  // Android asks, and shows notices, only for an app that has named a kind of them.
  const { HIGH, LOW } = module.AndroidImportance;
  await module.setNotificationChannelAsync('default', {
    name: 'Pings',
    importance: HIGH,
    // In a loud room a pocket feels what nobody hears.
    enableVibrate: true,
  });
  await module.setNotificationChannelAsync('quiet', { name: 'Pings without a sound', importance: LOW });
  const permission = await module.getPermissionsAsync();
  if (!permission.granted && !(await withSystemUi(() => module.requestPermissionsAsync())).granted)
    return null;
  return (await module.getExpoPushTokenAsync()).data;
}

/** Tells the new address whenever the device gets one. */
export function watchPushToken(onToken: (token: string) => void): () => void {
  let ended = false;
  let subscription: EventSubscription | undefined;
  notifications()
    .then(({ addPushTokenListener, getExpoPushTokenAsync }) => {
      if (ended) return;
      subscription = addPushTokenListener((devicePushToken: DevicePushToken) => {
        getExpoPushTokenAsync({ devicePushToken })
          .then(({ data }) => ended || onToken(data))
          .catch(() => {});
      });
    })
    .catch(() => {});
  return () => {
    ended = true;
    subscription?.remove();
  };
}

/** Takes the app's notices off the device's screen: whoever uses the phone next reads none of them. */
async function clearNotifications() {
  const { dismissAllNotificationsAsync, setBadgeCountAsync } = await notifications();
  await Promise.all([dismissAllNotificationsAsync(), setBadgeCountAsync(0)]);
}
onSignOut(() => void clearNotifications().catch(() => {}));

/** Takes those off it that the user has read in the app. */
export async function dismissReadNotifications(isRead: (data: PushResponse['data']) => boolean) {
  const { getPresentedNotificationsAsync, dismissNotificationAsync } = await notifications();
  const read = (await getPresentedNotificationsAsync()).filter((notice) =>
    isRead(notificationDataOf(notice)),
  );
  await Promise.all(read.map(({ request }) => dismissNotificationAsync(request.identifier)));
}

/** What the user did with a notice: tapped it, or wrote a reply under it. */
export interface PushResponse {
  reply: string | null;
  data: Record<string, unknown>;
}

const notificationDataOf = ({ request }: Notification): PushResponse['data'] => {
  const data = request.content.data ?? {};
  // What came behind the app an Android phone has shown by itself: there it is known by its tag alone (`send-push`).
  const [, sender_id] = /\?tag=message-(.{36})-/.exec(request.identifier) ?? [];
  return sender_id && !data.type ? { type: 'message', sender_id } : data;
};

const read = ({ actionIdentifier, userText, notification }: NotificationResponse): PushResponse => ({
  reply: (actionIdentifier === 'reply' && userText?.trim()) || null,
  data: notificationDataOf(notification),
});

/** A later notice may have taken the place, and the name, of the one before. */
const isSameResponse = (a: NotificationResponse, b: NotificationResponse) =>
  a.notification.request.identifier === b.notification.request.identifier &&
  a.notification.date === b.notification.date &&
  a.actionIdentifier === b.actionIdentifier &&
  a.userText === b.userText;

/** The notice that started the app last: among its recent apps Android starts it by the same one again. */
const LAUNCH_NOTIFICATION_KEY = 'zuzez_started_by';
onSignOut(() => void storage.remove(LAUNCH_NOTIFICATION_KEY));

/** Also tells the answer that started the app, or was given while nobody watched; each one once. */
export function watchPushResponses(onAnswer: (answer: PushResponse) => void): () => void {
  let ended = false;
  let subscriptions: EventSubscription[] = [];
  Promise.all([notifications(), storage.get(LAUNCH_NOTIFICATION_KEY)])
    .then(([module, startedBy]) => {
      if (ended) return;
      let launchResponse = module.getLastNotificationResponse();
      const handleResponse = (response: NotificationResponse) => {
        module.clearLastNotificationResponse();
        // Android shows an answered notice as being sent until it is taken away.
        if (response.userText)
          module.dismissNotificationAsync(response.notification.request.identifier).catch(() => {});
        onAnswer(read(response));
      };
      subscriptions = [
        module.addNotificationResponseReceivedListener((response) => {
          // The system tells the early one again to its first listener.
          const isRepeated = launchResponse !== null && isSameResponse(launchResponse, response);
          launchResponse = null;
          if (!isRepeated) handleResponse(response);
        }),
      ];
      if (!launchResponse) return;
      const { request, date } = launchResponse.notification;
      const launchId = `${request.identifier} ${date}`;
      if (launchId === startedBy && !launchResponse.userText) return module.clearLastNotificationResponse();
      void storage.set(LAUNCH_NOTIFICATION_KEY, launchId);
      handleResponse(launchResponse);
    })
    .catch(() => {});
  return () => {
    ended = true;
    for (const subscription of subscriptions) subscription.remove();
  };
}
