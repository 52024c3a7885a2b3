import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import type { EventFilter } from '../../data/events/feeds/eventQuery';
import { FeedManager } from '../../data/events/feeds/feedManager';
import type { SearchResults } from '../../data/events/feeds/searchAll';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import { readEventList } from '../../eventkit/eventReads';
import type { LoadState } from '../../ui/ListStates';

const DEBOUNCE_MS = 300;
const NO_RESULTS: SearchResults = { events: [], users: [] };
const INITIAL_SEARCH = { subject: '', found: NO_RESULTS, hasFailed: false };

export interface SearchState {
  /** Trimmed search text. */
  text: string;
  /** The text is long enough to search, so results replace the page. */
  isActive: boolean;
  state: LoadState;
  /** While a new text is being searched, contains the previous results. */
  results: SearchResults;
  retry: () => void;
}

/** Searches events and people once typing pauses. Responses to an earlier text or filter are ignored. */
export function useSearch(input: string, minLength = 1, filter?: EventFilter): SearchState {
  const text = input.trim();
  const isActive = text.length >= minLength;
  const subject = JSON.stringify([text, filter]);
  const [searchResult, setSearchResult] = useState(INITIAL_SEARCH);
  const start = useLatest();

  const runSearch = async () => {
    const isLatest = start();
    const foundResults = await readEventList(
      () => FeedManager.searchAll(text, filter),
      ({ events }) => events,
    );
    if (isLatest()) setSearchResult({ subject, found: foundResults ?? NO_RESULTS, hasFailed: !foundResults });
  };
  const onPause = useEffectEvent(runSearch);
  useEffect(() => {
    // Invalidates the running request, which belongs to the previous text.
    start();
    if (!isActive) return setSearchResult(INITIAL_SEARCH);
    const timer = setTimeout(() => void onPause(), DEBOUNCE_MS);
    return () => clearTimeout(timer);
  }, [subject, isActive, start]);

  useWhenOnline(() => {
    if (isActive && searchResult.hasFailed) void runSearch();
  });

  return {
    text,
    isActive,
    state:
      isActive && searchResult.subject !== subject ? 'loading' : searchResult.hasFailed ? 'error' : 'ready',
    results: searchResult.found,
    retry() {
      setSearchResult(INITIAL_SEARCH);
      void runSearch();
    },
  };
}
