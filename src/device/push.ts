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
 * Adds the reply field to message notifications. While the app is open, the system shows no banners, and
 * omits notifications from its list if `isBeingRead` returns true for them.
 */
export async function setUpNotifications(isBeingRead: (data: PushResponse['data']) => boolean) {
  const { setNotificationHandler, setNotificationCategoryAsync } = await notifications();
  setNotificationHandler({
    handleNotification: async (notification) => ({
      shouldShowBanner: false,
      shouldShowList: !isBeingRead(notificationDataOf(notification)),
      shouldPlaySound: false,
      shouldSetBadge: true,
    }),
  });
  await setNotificationCategoryAsync('message_reply', [
    {
      identifier: 'reply',
      buttonTitle: 'Reply',
      // Android handles a reply to a closed app only if the reply opens it; otherwise the reply is lost.
      options: { opensAppToForeground: PLATFORM === 'android' },
      textInput: { submitButtonTitle: 'Send', placeholder: 'Type reply...' },
    },
  ]);
}

/** True if the push service notifies users while the app is closed. */
export const HAS_BACKGROUND_PUSH = true;

export const areNotificationsAllowed = async () =>
  (await (await notifications()).getPermissionsAsync()).granted;

/**
 * Returns the device's Expo push token, requesting the permission if it is undecided. Null if it is refused.
 */
export async function requestPushToken(): Promise<string | null> {
  const module = await notifications();
  // Android prompts for the permission only if the app has a notification channel.
  const { HIGH, LOW } = module.AndroidImportance;
  await module.setNotificationChannelAsync('default', {
    name: 'Pings',
    importance: HIGH,
    // Vibration is noticeable at a loud venue.
    enableVibrate: true,
  });
  await module.setNotificationChannelAsync('quiet', { name: 'Pings without a sound', importance: LOW });
  const permission = await module.getPermissionsAsync();
  if (!permission.granted && !(await withSystemUi(() => module.requestPermissionsAsync())).granted)
    return null;
  return (await module.getExpoPushTokenAsync()).data;
}

/** Calls the listener when the device gets a new push token. Returns an unsubscribe function. */
export function watchPushToken(onToken: (token: string) => void): () => void {
  let isStopped = false;
  let subscription: EventSubscription | undefined;
  notifications()
    .then(({ addPushTokenListener, getExpoPushTokenAsync }) => {
      if (isStopped) return;
      subscription = addPushTokenListener((devicePushToken: DevicePushToken) => {
        getExpoPushTokenAsync({ devicePushToken })
          .then(({ data }) => isStopped || onToken(data))
          .catch(() => {});
      });
    })
    .catch(() => {});
  return () => {
    isStopped = true;
    subscription?.remove();
  };
}

/** Dismisses all notifications, so that the next user of this phone can't read them. */
async function clearNotifications() {
  const { dismissAllNotificationsAsync, setBadgeCountAsync } = await notifications();
  await Promise.all([dismissAllNotificationsAsync(), setBadgeCountAsync(0)]);
}
onSignOut(() => void clearNotifications().catch(() => {}));

/** Dismisses notifications that the user has already read in the app. */
export async function dismissReadNotifications(isRead: (data: PushResponse['data']) => boolean) {
  const { getPresentedNotificationsAsync, dismissNotificationAsync } = await notifications();
  const read = (await getPresentedNotificationsAsync()).filter((notification) =>
    isRead(notificationDataOf(notification)),
  );
  await Promise.all(read.map(({ request }) => dismissNotificationAsync(request.identifier)));
}

/** The user's response to a notification: a tap, or a reply text. */
export interface PushResponse {
  reply: string | null;
  data: Record<string, unknown>;
}

const notificationDataOf = ({ request }: Notification): PushResponse['data'] => {
  const data = request.content.data ?? {};
  // Android: the system shows background notifications itself, and they contain only the tag set by
  // `send-push`.
  const [, sender_id] = /\?tag=message-(.{36})-/.exec(request.identifier) ?? [];
  return sender_id && !data.type ? { type: 'message', sender_id } : data;
};

const read = ({ actionIdentifier, userText, notification }: NotificationResponse): PushResponse => ({
  reply: (actionIdentifier === 'reply' && userText?.trim()) || null,
  data: notificationDataOf(notification),
});

/**
 * Returns whether both are the same response. Compares the date, because a later notification may reuse the
 * identifier of an earlier one.
 */
const isSameResponse = (a: NotificationResponse, b: NotificationResponse) =>
  a.notification.request.identifier === b.notification.request.identifier &&
  a.notification.date === b.notification.date &&
  a.actionIdentifier === b.actionIdentifier &&
  a.userText === b.userText;

/**
 * Storage key of the notification that last launched the app. Android passes it again when the app is
 * reopened from the recent apps list.
 */
const LAUNCH_NOTIFICATION_KEY = 'zuzez_started_by';
onSignOut(() => void storage.remove(LAUNCH_NOTIFICATION_KEY));

/**
 * Calls the listener once for each response, including earlier ones, such as the tap that launched the app.
 * Returns an unsubscribe function.
 */
export function watchPushResponses(onResponse: (response: PushResponse) => void): () => void {
  let isStopped = false;
  let subscriptions: EventSubscription[] = [];
  Promise.all([notifications(), storage.get(LAUNCH_NOTIFICATION_KEY)])
    .then(([module, lastLaunchId]) => {
      if (isStopped) return;
      let launchResponse = module.getLastNotificationResponse();
      const handleResponse = (response: NotificationResponse) => {
        module.clearLastNotificationResponse();
        // Android shows the reply as "sending" until the notification is dismissed.
        if (response.userText)
          module.dismissNotificationAsync(response.notification.request.identifier).catch(() => {});
        onResponse(read(response));
      };
      subscriptions = [
        module.addNotificationResponseReceivedListener((response) => {
          // The system sends the launching response again to its first listener.
          const isRepeated = launchResponse !== null && isSameResponse(launchResponse, response);
          launchResponse = null;
          if (!isRepeated) handleResponse(response);
        }),
      ];
      if (!launchResponse) return;
      const { request, date } = launchResponse.notification;
      const launchId = `${request.identifier} ${date}`;
      if (launchId === lastLaunchId && !launchResponse.userText)
        return module.clearLastNotificationResponse();
      void storage.set(LAUNCH_NOTIFICATION_KEY, launchId);
      handleResponse(launchResponse);
    })
    .catch(() => {});
  return () => {
    isStopped = true;
    for (const subscription of subscriptions) subscription.remove();
  };
}
