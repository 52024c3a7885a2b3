import { browserStore } from '../core/store/browserStore';

const PUSH_ENABLED_KEY = 'zuzez_web_push';

type TapHandler = (data: Record<string, unknown>) => void;
let onTap: TapHandler | null = null;

const notificationApi = () => ('Notification' in globalThis ? globalThis.Notification : null);

type PushOptions = { body: string; tag: string; data: Record<string, unknown>; icon: string };

/**
 * Shows a notification through the service worker, because the `Notification` constructor throws an error on
 * Android.
 */
async function showViaServiceWorker(title: string, options: PushOptions) {
  if (__DEV__) return;
  // The service worker isn't registered yet on the first visit (`src/app/start.web.ts`).
  await navigator.serviceWorker.register('/worker.js');
  const worker = await navigator.serviceWorker.ready;
  await worker.showNotification(title, options);
}

/** `public/worker.js` sends the data of a tapped notification to the page. */
globalThis.navigator?.serviceWorker?.addEventListener('message', ({ data }) => {
  if (data?.tapped) onTap?.(data.tapped);
});

export const browserPush = {
  isOn: () => notificationApi()?.permission === 'granted' && browserStore.get(PUSH_ENABLED_KEY) === '1',

  async turnOn() {
    const api = notificationApi();
    if (!api) return false;
    // Browsers block the permission permanently if a page requests it without a user gesture.
    if (api.permission === 'default' && navigator.userActivation?.isActive !== false)
      await api.requestPermission();
    if (api.permission !== 'granted') return false;
    browserStore.set(PUSH_ENABLED_KEY, '1');
    return true;
  },

  turnOff() {
    browserStore.remove(PUSH_ENABLED_KEY);
  },

  /** Calls the listener when a notification is tapped. Only the latest listener is kept. */
  watchTaps(listener: TapHandler) {
    onTap = listener;
    return () => {
      if (onTap === listener) onTap = null;
    };
  },

  show(title: string, options: { body: string; tag: string; data: Record<string, unknown> }) {
    const NotificationApi = notificationApi();
    if (!NotificationApi) return;
    const notificationOptions = { ...options, icon: '/logo.png' };
    let notification: Notification;
    try {
      notification = new NotificationApi(title, notificationOptions);
    } catch {
      return void showViaServiceWorker(title, notificationOptions).catch(() => {});
    }
    notification.onclick = () => {
      window.focus();
      notification.close();
      onTap?.(options.data);
    };
  },
};
