import { useEffect, useRef, useState } from 'react';
import { showToast } from '../toast';

/**
 * Holds the validation message of a form. If the form has been closed, shows the message as a toast, because
 * the user would assume that the data was saved.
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
