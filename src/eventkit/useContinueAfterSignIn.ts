import { useEffect, useEffectEvent, useRef } from 'react';
import { screenStack } from '../shell/screens';

/** Between the sheet that closes and the account that is known. */
const MAX_SIGN_IN_DELAY_MS = 5000;

/** To be called before it opens. */
function onSignInClosed(act: () => void) {
  let wasOpen = false;
  const stop = screenStack.watch(() => {
    const isOpen = screenStack.get().some(({ name }) => name === 'signIn');
    wasOpen ||= isOpen;
    if (isOpen || !wasOpen) return;
    stop();
    act();
  });
}

/**
 * What a guest tapped on an event that needs an account: after signing in they are back at that event, and what they
 * tapped for goes on. Who leaves the sheet without an account has let it go.
 */
export function useContinueAfterSignIn(userId: string | null, onSignedIn: (isAtTap: boolean) => void) {
  const pendingAction = useRef<{ goOn?: () => void } | null>(null);
  const lastUserId = useRef(userId);

  const signedIn = useEffectEvent(() => {
    const tap = pendingAction.current;
    pendingAction.current = null;
    onSignedIn(!!tap);
    tap?.goOn?.();
  });
  useEffect(() => {
    const wasGuest = !lastUserId.current;
    lastUserId.current = userId;
    if (userId && wasGuest) signedIn();
  }, [userId]);

  return {
    /** To be told before the sheet opens. */
    tap(goOn?: () => void, onLetGo?: () => void) {
      const tap = { goOn };
      pendingAction.current = tap;
      onSignInClosed(() => {
        setTimeout(() => {
          if (pendingAction.current !== tap) return;
          pendingAction.current = null;
          onLetGo?.();
        }, MAX_SIGN_IN_DELAY_MS);
      });
    },
  };
}
