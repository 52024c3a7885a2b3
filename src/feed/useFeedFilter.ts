import { useEffect, useState } from 'react';
import { type FeedFilter, OPENING_FILTER } from './filter';

const TYPING_MS = 350;

/** What the feed is narrowed to. The search follows the typed text once typing pauses. */
export function useFeedFilter() {
  const [filter, setFilter] = useState(OPENING_FILTER);
  const [text, setText] = useState('');
  const choose = (change: Partial<FeedFilter>) => setFilter((before) => ({ ...before, ...change }));

  useEffect(() => {
    const timer = setTimeout(() => {
      setFilter((before) => (before.query === text ? before : { ...before, query: text }));
    }, TYPING_MS);
    return () => clearTimeout(timer);
  }, [text]);

  return {
    filter,
    choose,
    text,
    setText,
    /** Searches without the pause. */
    searchFor(next: string) {
      setText(next);
      choose({ query: next });
    },
  };
}
