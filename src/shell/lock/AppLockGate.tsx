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
 * Shows the lock screen instead of the app until the phone's owner is confirmed.
 * - Surrounds everything with private content, open sheets included. `lockedContent` must render nothing
 *   visible.
 * - The app stays mounted but suspended, so that forms and the emergency sheet keep their state.
 */
export function AppLockGate({ children, lockedContent }: { children: ReactNode; lockedContent?: ReactNode }) {
  const [view, setView] = useState<'nothing' | 'lock' | 'app'>('nothing');
  const [hasOpened, setOpened] = useState(false);
  const [label, setLabel] = useState('Biometrics');
  const [isPrompting, setPrompting] = useState(false);
  /**
   * Android: a biometric prompt that is requested in the background never resolves and blocks all later ones.
   * Ask when the app returns instead.
   */
  const isPromptPending = useRef(false);

  const open = () => {
    suspendedPages.setAppSuspended(false);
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
  const handleResume = useEffectEvent(() => {
    if (!isPromptPending.current) return;
    isPromptPending.current = false;
    void unlock();
  });

  // Lock when the app is left, so that nothing is visible on return.
  const leave = useEffectEvent(async () => {
    if (isSystemUiOpen() || !(await Biometric.isLockEnabled())) return;
    // A hidden input keeps its focus: the keyboard would cover the lock screen and still write.
    dismissKeyboard();
    suspendedPages.setAppSuspended(true);
    setView('lock');
    setLabel(await Biometric.label());
  });

  useEffect(watchDeviceLinks, []);
  useEffect(() => {
    void start();
    const { remove } = AppState.addEventListener('change', (state) => {
      if (state === 'background') void leave();
      if (state === 'active') handleResume();
    });
    return remove;
  }, []);

  if (view === 'nothing') return null;
  return (
    <>
      {view === 'lock' && (
        <>
          <LockScreen label={label} busy={isPrompting} onUnlock={unlock} />
          {lockedContent}
        </>
      )}
      {hasOpened && <Suspendable isSuspended={view === 'lock'}>{children}</Suspendable>}
    </>
  );
}
