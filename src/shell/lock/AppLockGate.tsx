import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { AppState } from 'react-native';
import { Biometric } from '../../device/biometrics';
import { haptics } from '../../device/haptics';
import { isUnseen } from '../../device/inSight';
import { closeKeyboard } from '../../device/keyboard';
import { isOuting } from '../../device/outing';
import { restingPages } from '../../ui/overlay/resting';
import { Resting } from '../../ui/Resting';
import { hearLinks } from '../links/incomingLinks';
import { LockScreen } from './LockScreen';

/**
 * Shows the app, or the lock screen in its place while the owner of the phone has not been confirmed.
 * Stands around everything that could show something of the app, open sheets included; `whileLocked` shows nothing.
 * Behind the lock the app rests: whoever calls somebody from the emergency sheet finds it open, and a form as they left it.
 */
export function AppLockGate({ children, whileLocked }: { children: ReactNode; whileLocked?: ReactNode }) {
  const [shows, setShows] = useState<'nothing' | 'lock' | 'app'>('nothing');
  const [hasOpened, setOpened] = useState(false);
  const [label, setLabel] = useState('Biometrics');
  const [isAsking, setAsking] = useState(false);
  /** The app was left while it opened. An Android phone asks nobody then, never answers, and never asks again. */
  const isDue = useRef(false);

  const open = () => {
    restingPages.restApp(false);
    setOpened(true);
    setShows('app');
  };
  const unlock = async () => {
    setAsking(true);
    const isOwner = await Biometric.guard('Unlock Dav Orozo').catch(() => false);
    setAsking(false);
    if (!isOwner) return haptics.error();
    haptics.success();
    open();
  };

  const start = useEffectEvent(async () => {
    if (!(await Biometric.isLockEnabled())) return open();
    setLabel(await Biometric.label());
    setShows('lock');
    if (isUnseen()) isDue.current = true;
    else await unlock();
  });
  const comeBack = useEffectEvent(() => {
    if (!isDue.current) return;
    isDue.current = false;
    void unlock();
  });

  // Locked on the way out: nothing of the app is seen on the way back.
  const leave = useEffectEvent(async () => {
    if (isOuting() || !(await Biometric.isLockEnabled())) return;
    // What is hidden keeps it: it would lie over the lock, and write.
    closeKeyboard();
    restingPages.restApp(true);
    setShows('lock');
    setLabel(await Biometric.label());
  });

  useEffect(hearLinks, []);
  useEffect(() => {
    void start();
    const { remove } = AppState.addEventListener('change', (state) => {
      if (state === 'background') void leave();
      if (state === 'active') comeBack();
    });
    return remove;
  }, []);

  if (shows === 'nothing') return null;
  return (
    <>
      {shows === 'lock' && (
        <>
          <LockScreen label={label} busy={isAsking} onUnlock={unlock} />
          {whileLocked}
        </>
      )}
      {hasOpened && <Resting on={shows === 'lock'}>{children}</Resting>}
    </>
  );
}
