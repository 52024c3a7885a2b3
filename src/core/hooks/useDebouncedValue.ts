import { useEffect, useState } from 'react';

const DEBOUNCE_MS = 350;

/** Returns the text once the user has stopped typing, for searches. */
export function useDebouncedValue(text: string) {
  const [debounced, setDebounced] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => setDebounced(text), text ? DEBOUNCE_MS : 0);
    return () => clearTimeout(timer);
  }, [text]);
  return text && debounced;
}
