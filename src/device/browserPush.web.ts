import { browserStore } from '../core/store/browserStore';

const FLAG = 'zuzez_web_push';

type OnTap = (data: Record<string, unknown>) => void;
let onTap: OnTap | null = null;

const facility = () => ('Notification' in globalThis ? globalThis.Notification : null);

type Options = { body: string; tag: string; data: Record<string, unknown>; icon: string };

/** Android: only the service worker may show notifications; the constructor throws. */
async function showByWorker(title: string, options: Options) {
  if (__DEV__) return;
  // A first visit hasn't registered it yet (`src/app/start.web.ts`).
  await navigator.serviceWorker.register('/worker.js');
  const worker = await navigator.serviceWorker.ready;
  await worker.showNotification(title, options);
}

/** `public/worker.js` sends the data of a tapped notification to the page. */
globalThis.navigator?.serviceWorker?.addEventListener('message', ({ data }) => {
  if (data?.tapped) onTap?.(data.tapped);
});

export const browserPush = {
  isOn: () => facility()?.permission === 'granted' && browserStore.get(FLAG) === '1',

  async turnOn() {
    const notices = facility();
    if (!notices) return false;
    // Browsers refuse for good when a page asks without a tap.
    if (notices.permission === 'default' && navigator.userActivation?.isActive !== false)
      await notices.requestPermission();
    if (notices.permission !== 'granted') return false;
    browserStore.set(FLAG, '1');
    return true;
  },

  turnOff() {
    browserStore.remove(FLAG);
  },

  /** Tells which notice was tapped, to one listener. */
  watchTaps(listener: OnTap) {
    onTap = listener;
    return () => {
      if (onTap === listener) onTap = null;
    };
  },

  show(title: string, options: { body: string; tag: string; data: Record<string, unknown> }) {
    const Notice = facility();
    if (!Notice) return;
    const shown = { ...options, icon: '/logo.png' };
    let notice: Notification;
    try {
      notice = new Notice(title, shown);
    } catch {
      return void showByWorker(title, shown).catch(() => {});
    }
    notice.onclick = () => {
      window.focus();
      notice.close();
      onTap?.(options.data);
    };
  },
};
