import { useEffect, useState, useSyncExternalStore } from 'react';
import { appUpdate } from '../device/appUpdate';

/** Browsers fire this event when the page can be installed. */
interface InstallEvent extends Event {
  prompt(): Promise<{ outcome: 'accepted' | 'dismissed' }>;
}

/**
 * Returns a function that shows the browser's install prompt and returns whether the app was installed; null
 * if there is none.
 */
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
    // The prompt can be shown only once.
    setEvent(null);
    return (await event.prompt()).outcome === 'accepted';
  };
}

const CHECK_INTERVAL_MS = 30 * 60_000;

/** Returns true once the server has another version than the running page. */
export function useNewVersion() {
  const isUpdateReady = useSyncExternalStore(appUpdate.watch, appUpdate.isAvailable, appUpdate.isAvailable);
  useEffect(() => {
    if (isUpdateReady) return;
    let checkedAt = Date.now();
    const check = () => {
      if (document.hidden || Date.now() - checkedAt < CHECK_INTERVAL_MS) return;
      checkedAt = Date.now();
      void appUpdate.check();
    };
    const timer = setInterval(check, CHECK_INTERVAL_MS);
    document.addEventListener('visibilitychange', check);
    return () => {
      clearInterval(timer);
      document.removeEventListener('visibilitychange', check);
    };
  }, [isUpdateReady]);
  return isUpdateReady;
}
