import { useState } from 'react';
import { tell } from '../tell';
import { useWhileOpen } from './useWhileOpen';

/**
 * What is wrong in a form, for the form to show. Whoever has closed it meanwhile is told: they would believe that what
 * they sent had arrived.
 */
export function useFault<F extends string | { text: string } | null = string>(none: F) {
  const [fault, setFault] = useState(none);
  const whileOpen = useWhileOpen();
  const put = (next: F) => {
    setFault(next);
    const text = typeof next === 'string' ? next : next?.text;
    if (text && whileOpen().aborted) tell(text, 'error');
  };
  return [fault, put] as const;
}
