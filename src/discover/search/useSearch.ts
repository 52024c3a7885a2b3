import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import type { Wanted } from '../../data/events/feeds/eventQuery';
import { FeedManager } from '../../data/events/feeds/feedManager';
import type { Found } from '../../data/events/feeds/searchAll';
import { useBackOnline } from '../../device/network/useBackOnline';
import { readListed } from '../../eventkit/reads';
import type { LoadState } from '../../ui/ListStates';

const PAUSE_MS = 300;
const NOTHING: Found = { events: [], users: [] };
const UNASKED = { subject: '', found: NOTHING, hasFailed: false };

export interface Search {
  /** What is looked for, without spaces around it. */
  text: string;
  /** There is enough text to look for: the results take the place of the page. */
  isActive: boolean;
  state: LoadState;
  /** While a changed text is looked for, these are still the former ones. */
  found: Found;
  retry: () => void;
}

/** Looks for events and people once typing pauses, among what is wanted; answers to an earlier text or choice are dropped. */
export function useSearch(typed: string, shortest = 1, wanted?: Wanted): Search {
  const text = typed.trim();
  const isActive = text.length >= shortest;
  const subject = JSON.stringify([text, wanted]);
  const [held, setHeld] = useState(UNASKED);
  const start = useLatest();

  const ask = async () => {
    const isLatest = start();
    const found = await readListed(
      () => FeedManager.searchAll(text, wanted),
      ({ events }) => events,
    );
    if (isLatest()) setHeld({ subject, found: found ?? NOTHING, hasFailed: !found });
  };
  const onPause = useEffectEvent(ask);
  useEffect(() => {
    // What is on its way answers another text.
    start();
    if (!isActive) return setHeld(UNASKED);
    const timer = setTimeout(() => void onPause(), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [subject, isActive, start]);

  useBackOnline(() => {
    if (isActive && held.hasFailed) void ask();
  });

  return {
    text,
    isActive,
    state: isActive && held.subject !== subject ? 'loading' : held.hasFailed ? 'error' : 'ready',
    found: held.found,
    retry() {
      setHeld(UNASKED);
      void ask();
    },
  };
}
