import { useEffect, useRef } from 'react';

/**
 * For what a form sends: `const whileOpen = useWhileOpen(); const signal = whileOpen();` ends with the form, so that
 * nothing is posted behind the back of whoever closed it.
 */
export function useWhileOpen(): () => AbortSignal {
  const open = useRef(new AbortController());
  useEffect(() => {
    const opened = new AbortController();
    open.current = opened;
    return () => opened.abort();
  }, []);
  return () => open.current.signal;
}
