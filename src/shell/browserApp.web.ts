import { useEffect, useState, useSyncExternalStore } from 'react';
import { appUpdate } from '../device/appUpdate';

/** Browsers that can install a page say so with this event, once it is worth it. */
interface InstallEvent extends Event {
  prompt(): Promise<{ outcome: 'accepted' | 'dismissed' }>;
}

/** Asks the browser's own question; answers whether the app was installed. Null where there is none. */
export function useInstallPrompt() {
  const [event, setEvent] = useState<InstallEvent | null>(null);
  useEffect(() => {
    const onPromptOffered = (event: Event) => {
      event.preventDefault();
      setEvent(event as InstallEvent);
    };
    const done = () => setEvent(null);
    addEventListener('beforeinstallprompt', onPromptOffered);
    addEventListener('appinstalled', done);
    return () => {
      removeEventListener('beforeinstallprompt', onPromptOffered);
      removeEventListener('appinstalled', done);
    };
  }, []);
  if (!event) return null;
  return async () => {
    // It can be asked once.
    setEvent(null);
    return (await event.prompt()).outcome === 'accepted';
  };
}

const CHECK_INTERVAL_MS = 30 * 60_000;

/** Turns true when the server has another version than the page that runs. */
export function useNewVersion() {
  const isOut = useSyncExternalStore(appUpdate.watch, appUpdate.isOut, appUpdate.isOut);
  useEffect(() => {
    if (isOut) return;
    let checkedAt = Date.now();
    const check = () => {
      if (document.hidden || Date.now() - checkedAt < CHECK_INTERVAL_MS) return;
      checkedAt = Date.now();
      void appUpdate.look();
    };
    const timer = setInterval(check, CHECK_INTERVAL_MS);
    document.addEventListener('visibilitychange', check);
    return () => {
      clearInterval(timer);
      document.removeEventListener('visibilitychange', check);
    };
  }, [isOut]);
  return isOut;
}
