import { useEffect, useState } from 'react';
import { useToday } from '../core/hooks/useMinute';
import { type FeedFilter, INITIAL_FILTER } from './feedFilter';
import { dateFilterToRange } from './search/dateFilter';

const DEBOUNCE_MS = 350;

/** Updates the dates of a relative filter such as "today" after midnight. */
function withDateRange(filter: FeedFilter): FeedFilter {
  const range = dateFilterToRange(filter.date, new Date());
  const isSameRange = range?.from === filter.range?.from && range?.to === filter.range?.to;
  return isSameRange ? filter : { ...filter, range };
}

/** Manages the feed's filters. The search text is applied with a delay while typing. */
export function useFeedFilter() {
  const [filter, setFilter] = useState(INITIAL_FILTER);
  const [text, setText] = useState('');
  const choose = (change: Partial<FeedFilter>) => setFilter((before) => ({ ...before, ...change }));

  useEffect(() => {
    const timer = setTimeout(() => {
      setFilter((before) => (before.query === text ? before : { ...before, query: text }));
    }, DEBOUNCE_MS);
    return () => clearTimeout(timer);
  }, [text]);

  const hasDateFilter = filter.date !== INITIAL_FILTER.date;
  const today = useToday();
  useEffect(() => {
    if (hasDateFilter && today) setFilter(withDateRange);
  }, [hasDateFilter, today]);

  return {
    filter,
    choose,
    text,
    setText,
    /** Applies a search text immediately. */
    searchFor(next: string) {
      setText(next);
      choose({ query: next });
    },
  };
}
