import { useEffect, useState, useSyncExternalStore } from 'react';
import { newVersion } from '../device/newVersion';

/** Browsers that can install a page say so with this event, once it is worth it. */
interface InstallEvent extends Event {
  prompt(): Promise<{ outcome: 'accepted' | 'dismissed' }>;
}

/** Asks the browser's own question; answers whether the app was installed. Null where there is none. */
export function useInstallPrompt() {
  const [event, setEvent] = useState<InstallEvent | null>(null);
  useEffect(() => {
    const keep = (offered: Event) => {
      offered.preventDefault();
      setEvent(offered as InstallEvent);
    };
    const done = () => setEvent(null);
    addEventListener('beforeinstallprompt', keep);
    addEventListener('appinstalled', done);
    return () => {
      removeEventListener('beforeinstallprompt', keep);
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

const EVERY_MS = 30 * 60_000;

/** Turns true when the server has another version than the page that runs. */
export function useNewVersion() {
  const isOut = useSyncExternalStore(newVersion.watch, newVersion.isOut, newVersion.isOut);
  useEffect(() => {
    if (isOut) return;
    let looked = Date.now();
    const look = () => {
      if (document.hidden || Date.now() - looked < EVERY_MS) return;
      looked = Date.now();
      void newVersion.look();
    };
    const timer = setInterval(look, EVERY_MS);
    document.addEventListener('visibilitychange', look);
    return () => {
      clearInterval(timer);
      document.removeEventListener('visibilitychange', look);
    };
  }, [isOut]);
  return isOut;
}
