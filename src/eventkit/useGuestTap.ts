import { useEffect, useEffectEvent, useRef } from 'react';
import { openDoors } from '../shell/doors';

/** Between the sheet that closes and the account that is known. */
const SIGNING_IN_MS = 5000;

/** To be called before it opens. */
function whenSignInCloses(act: () => void) {
  let wasOpen = false;
  const stop = openDoors.watch(() => {
    const isOpen = openDoors.get().some(({ name }) => name === 'signIn');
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
export function useGuestTap(userId: string | null, onSignedIn: (isAtTap: boolean) => void) {
  const tapped = useRef<{ goOn?: () => void } | null>(null);
  const known = useRef(userId);

  const signedIn = useEffectEvent(() => {
    const tap = tapped.current;
    tapped.current = null;
    onSignedIn(!!tap);
    tap?.goOn?.();
  });
  useEffect(() => {
    const wasGuest = !known.current;
    known.current = userId;
    if (userId && wasGuest) signedIn();
  }, [userId]);

  return {
    /** To be told before the sheet opens. */
    tap(goOn?: () => void, onLetGo?: () => void) {
      const tap = { goOn };
      tapped.current = tap;
      whenSignInCloses(() => {
        setTimeout(() => {
          if (tapped.current !== tap) return;
          tapped.current = null;
          onLetGo?.();
        }, SIGNING_IN_MS);
      });
    },
  };
}
