import { browserStore } from '../core/store/browserStore';

const FLAG = 'zuzez_web_push';

type OnTap = (data: Record<string, unknown>) => void;
let onTap: OnTap | null = null;

const facility = () => ('Notification' in globalThis ? globalThis.Notification : null);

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
    const notice = new Notice(title, { ...options, icon: '/logo.png' });
    notice.onclick = () => {
      window.focus();
      notice.close();
      onTap?.(options.data);
    };
  },
};
