import { useEffect, useEffectEvent, useRef } from 'react';
import { screenStack } from '../shell/screens';

/** Time between closing the sign-in sheet and receiving the session. */
const MAX_SIGN_IN_DELAY_MS = 5000;

/** Calls `act` when the sign-in sheet closes. Must be called before it opens. */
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
 * Remembers an action that requires signing in, and continues it afterwards. The action is dropped if the
 * user closes the sheet.
 */
export function useContinueAfterSignIn(userId: string | null, onSignedIn: (isAtTap: boolean) => void) {
  const pendingAction = useRef<{ continueAction?: () => void } | null>(null);
  const lastUserId = useRef(userId);

  const signedIn = useEffectEvent(() => {
    const tap = pendingAction.current;
    pendingAction.current = null;
    onSignedIn(!!tap);
    tap?.continueAction?.();
  });
  useEffect(() => {
    const wasGuest = !lastUserId.current;
    lastUserId.current = userId;
    if (userId && wasGuest) signedIn();
  }, [userId]);

  return {
    /** Must be called before the sheet opens. */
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
