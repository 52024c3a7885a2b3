import { useEffect, useState } from 'react';

const TYPING_MS = 350;

/** What is searched for: the text once its writer pauses. */
export function usePause(text: string) {
  const [settled, setSettled] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => setSettled(text), text ? TYPING_MS : 0);
    return () => clearTimeout(timer);
  }, [text]);
  return text && settled;
}
