import type { DevicePushToken, EventSubscription } from 'expo-notifications';

const notifications = () => import('expo-notifications');

/** How notices look while the app is open, and the answer field under those of messages. */
export async function setUpNotices() {
  const { setNotificationHandler, setNotificationCategoryAsync } = await notifications();
  setNotificationHandler({
    handleNotification: async () => ({
      shouldShowBanner: true,
      shouldShowList: true,
      shouldPlaySound: true,
      shouldSetBadge: true,
    }),
  });
  await setNotificationCategoryAsync('message_reply', [
    {
      identifier: 'reply',
      buttonTitle: 'Reply',
      options: { opensAppToForeground: false },
      textInput: { submitButtonTitle: 'Send', placeholder: 'Type reply...' },
    },
  ]);
}

/** The address of this device at the push service, after the permission question when it is open; null when refused. */
export async function readPushToken(): Promise<string | null> {
  const { getPermissionsAsync, requestPermissionsAsync, getExpoPushTokenAsync } = await notifications();
  const permission = await getPermissionsAsync();
  if (!permission.granted && !(await requestPermissionsAsync()).granted) return null;
  return (await getExpoPushTokenAsync()).data;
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
