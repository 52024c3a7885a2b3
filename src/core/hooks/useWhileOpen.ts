import { useInsertionEffect, useRef } from 'react';

/**
 * For what a form sends: `const whileOpen = useWhileOpen(); const signal = whileOpen();` ends with the form, so that
 * nothing is posted behind the back of whoever closed it.
 */
export function useWhileOpen(): () => AbortSignal {
  const open = useRef(new AbortController());
  // Outlasts hiding: behind the app lock the form still stands, and what it sends goes on.
  useInsertionEffect(() => {
    const opened = new AbortController();
    open.current = opened;
    return () => opened.abort();
  }, []);
  return () => open.current.signal;
}
