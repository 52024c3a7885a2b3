import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { AppState } from 'react-native';
import { isAppHidden } from '../../device/appVisibility';
import { Biometric } from '../../device/biometrics';
import { haptics } from '../../device/haptics';
import { dismissKeyboard } from '../../device/keyboard';
import { isSystemUiOpen } from '../../device/systemUi';
import { suspendedPages } from '../../ui/overlay/suspendedPages';
import { Suspendable } from '../../ui/Suspendable';
import { watchDeviceLinks } from '../links/incomingLinks';
import { LockScreen } from './LockScreen';

/**
 * Shows the app, or the lock screen in its place while the owner of the phone has not been confirmed.
 * Stands around everything that could show something of the app, open sheets included; `whileLocked` shows nothing.
 * Behind the lock the app rests: whoever calls somebody from the emergency sheet finds it open, and a form as they left it.
 */
export function AppLockGate({ children, whileLocked }: { children: ReactNode; whileLocked?: ReactNode }) {
  const [view, setView] = useState<'nothing' | 'lock' | 'app'>('nothing');
  const [hasOpened, setOpened] = useState(false);
  const [label, setLabel] = useState('Biometrics');
  const [isPrompting, setPrompting] = useState(false);
  /** The app was left while it opened. An Android phone asks nobody then, never answers, and never asks again. */
  const isPromptPending = useRef(false);

  const open = () => {
    suspendedPages.restApp(false);
    setOpened(true);
    setView('app');
  };
  const unlock = async () => {
    setPrompting(true);
    const isOwner = await Biometric.guard('Unlock Dav Orozo').catch(() => false);
    setPrompting(false);
    if (!isOwner) return haptics.error();
    haptics.success();
    open();
  };

  const start = useEffectEvent(async () => {
    if (!(await Biometric.isLockEnabled())) return open();
    setLabel(await Biometric.label());
    setView('lock');
    if (isAppHidden()) isPromptPending.current = true;
    else await unlock();
  });
  const comeBack = useEffectEvent(() => {
    if (!isPromptPending.current) return;
    isPromptPending.current = false;
    void unlock();
  });

  // Locked on the way out: nothing of the app is seen on the way back.
  const leave = useEffectEvent(async () => {
    if (isSystemUiOpen() || !(await Biometric.isLockEnabled())) return;
    // What is hidden keeps it: it would lie over the lock, and write.
    dismissKeyboard();
    suspendedPages.restApp(true);
    setView('lock');
    setLabel(await Biometric.label());
  });

  useEffect(watchDeviceLinks, []);
  useEffect(() => {
    void start();
    const { remove } = AppState.addEventListener('change', (state) => {
      if (state === 'background') void leave();
      if (state === 'active') comeBack();
    });
    return remove;
  }, []);

  if (view === 'nothing') return null;
  return (
    <>
      {view === 'lock' && (
        <>
          <LockScreen label={label} busy={isPrompting} onUnlock={unlock} />
          {whileLocked}
        </>
      )}
      {hasOpened && <Suspendable on={view === 'lock'}>{children}</Suspendable>}
    </>
  );
}
