import { useEffect, useRef, useState } from 'react';
import { showToast } from '../toast';

/**
 * What is wrong in a form, for the form to show. Whoever has closed it meanwhile is told: they would believe that what
 * they sent had arrived.
 */
export function useFormProblem<F extends string | { text: string } | null = string>(none: F) {
  const [problem, setProblem] = useState(none);
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  const report = (next: F) => {
    setProblem(next);
    const text = typeof next === 'string' ? next : next?.text;
    if (text && !isShown.current) showToast(text, 'error');
  };
  return [problem, report] as const;
}
