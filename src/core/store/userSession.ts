import { useSyncExternalStore } from 'react';

const signOutHandlers = new Set<() => void>();
let sessionNumber = 0;

/**
 * Registers a function that clears a user's data from memory on sign-out. Lazy code may not have loaded by
 * then, so store persistent data under the user's id.
 */
export const onSignOut = (clearData: () => void) => void signOutHandlers.add(clearData);

/** Clears the previous user's data after a sign-out or a change of user. */
export function runSignOutHandlers() {
  sessionNumber++;
  for (const clearData of signOutHandlers) clearData();
}

const watch = (listener: () => void) => {
  signOutHandlers.add(listener);
  return () => void signOutHandlers.delete(listener);
};

/** Returns a number that changes with the user. As a React key, it resets the screen. */
export const useSessionKey = () =>
  useSyncExternalStore(
    watch,
    () => sessionNumber,
    () => sessionNumber,
  );

/**
 * Detects a change of user during a request:
 * `const isSameUser = createSessionGuard(); await …; if (!isSameUser()) return;`
 */
export function createSessionGuard() {
  const startedIn = sessionNumber;
  return () => startedIn === sessionNumber;
}
