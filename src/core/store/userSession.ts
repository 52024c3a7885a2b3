import { useSyncExternalStore } from 'react';

const signOutHandlers = new Set<() => void>();
let sessionNumber = 0;

/**
 * Whatever keeps something of a person says here, once, how it is emptied when that person leaves. Code that comes
 * late may not have come by then: what it keeps on the device stands under its person's id.
 */
export const onSignOut = (clearData: () => void) => void signOutHandlers.add(clearData);

/** The person signed out, or somebody else signed in: nothing of theirs stays for the next. */
export function runSignOutHandlers() {
  sessionNumber++;
  for (const clearData of signOutHandlers) clearData();
}

const watch = (listener: () => void) => {
  signOutHandlers.add(listener);
  return () => void signOutHandlers.delete(listener);
};

/** Another number once a person has left: as a key, it has a screen begin anew for the next. */
export const useSessionKey = () =>
  useSyncExternalStore(
    watch,
    () => sessionNumber,
    () => sessionNumber,
  );

/** For answers that take a while: `const isSame = samePerson(); await …; if (!isSame()) return;` */
export function createSessionGuard() {
  const startedIn = sessionNumber;
  return () => startedIn === sessionNumber;
}
