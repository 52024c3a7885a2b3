import { useEffect, useRef, useState } from 'react';
import { tell } from '../tell';

/**
 * What is wrong in a form, for the form to show. Whoever has closed it meanwhile is told: they would believe that what
 * they sent had arrived.
 */
export function useFault<F extends string | { text: string } | null = string>(none: F) {
  const [fault, setFault] = useState(none);
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  const put = (next: F) => {
    setFault(next);
    const text = typeof next === 'string' ? next : next?.text;
    if (text && !isShown.current) tell(text, 'error');
  };
  return [fault, put] as const;
}
