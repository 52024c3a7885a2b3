import { useEffect, useState } from 'react';

const DEBOUNCE_MS = 350;

/** What is searched for: the text once its writer pauses. */
export function useDebouncedValue(text: string) {
  const [debounced, setDebounced] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => setDebounced(text), text ? DEBOUNCE_MS : 0);
    return () => clearTimeout(timer);
  }, [text]);
  return text && debounced;
}
