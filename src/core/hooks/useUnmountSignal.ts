import { useInsertionEffect, useRef } from 'react';

/**
 * For what a form sends: `const whileOpen = useWhileOpen(); const signal = whileOpen();` ends with the form, so that
 * nothing is posted behind the back of whoever closed it.
 */
export function useUnmountSignal(): () => AbortSignal {
  const currentController = useRef(new AbortController());
  // Outlasts hiding: behind the app lock the form still stands, and what it sends goes on.
  useInsertionEffect(() => {
    const controller = new AbortController();
    currentController.current = controller;
    return () => controller.abort();
  }, []);
  return () => currentController.current.signal;
}
