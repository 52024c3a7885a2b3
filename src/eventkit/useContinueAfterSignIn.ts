import { useEffect, useEffectEvent, useRef } from 'react';
import { screenStack } from '../shell/screens';

/** Maximum time between closing the sign-in sheet and receiving the session. */
const MAX_SIGN_IN_DELAY_MS = 5000;

/** Calls `act` when the sign-in sheet closes. Must be called before the sheet opens. */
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
 * Remembers an action that requires signing in, and continues it afterwards. Drops the action if the user
 * closes the sheet without signing in.
 */
export function useContinueAfterSignIn(userId: string | null, onSignedIn?: (isFromTap: boolean) => void) {
  const pendingAction = useRef<{ continueAction?: () => void } | null>(null);
  const lastUserId = useRef(userId);

  const signedIn = useEffectEvent(() => {
    const tap = pendingAction.current;
    pendingAction.current = null;
    onSignedIn?.(!!tap);
    tap?.continueAction?.();
  });
  useEffect(() => {
    const wasSignedOut = !lastUserId.current;
    lastUserId.current = userId;
    if (userId && wasSignedOut) signedIn();
  }, [userId]);

  return {
    /** Remembers the action. Must be called before the sign-in sheet opens. */
    tap(continueAction?: () => void, onDismiss?: () => void) {
      const tap = { continueAction };
      pendingAction.current = tap;
      onSignInClosed(() => {
        setTimeout(() => {
          if (pendingAction.current !== tap) return;
          pendingAction.current = null;
          onDismiss?.();
        }, MAX_SIGN_IN_DELAY_MS);
      });
    },
  };
}
