import { useInsertionEffect, useRef } from 'react';

/** Returns a getter for a signal that aborts when the form unmounts, so that a closed form posts nothing. */
export function useUnmountSignal(): () => AbortSignal {
  const currentController = useRef(new AbortController());
  // `useInsertionEffect` isn't cleaned up when `<Activity>` hides the tree, so requests continue behind the
  // app lock.
  useInsertionEffect(() => {
    const controller = new AbortController();
    currentController.current = controller;
    return () => controller.abort();
  }, []);
  return () => currentController.current.signal;
}
