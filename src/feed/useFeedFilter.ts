import { useEffect, useState } from 'react';
import { useReturns } from '../ui/useReturns';
import { type FeedFilter, OPENING_FILTER } from './filter';
import { dateFilterToRange } from './search/dateFilter';

const TYPING_MS = 350;
const MINUTE = 60_000;

/** "Today" is another day after midnight. */
function withDaysOf(filter: FeedFilter): FeedFilter {
  const range = dateFilterToRange(filter.date);
  const isSame = range?.from === filter.range?.from && range?.to === filter.range?.to;
  return isSame ? filter : { ...filter, range };
}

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

  const isDated = filter.date !== OPENING_FILTER.date;
  const returns = useReturns();
  useEffect(() => {
    if (!isDated) return;
    const renew = () => setFilter(withDaysOf);
    // The feed may have lain hidden for days.
    renew();
    const timer = setInterval(renew, MINUTE);
    return () => clearInterval(timer);
  }, [isDated, returns]);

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
