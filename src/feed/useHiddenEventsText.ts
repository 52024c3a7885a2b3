import { useEffect, useState } from 'react';
import type { LatLon } from '../core/geo';
import {
  type AgeLimitedCount,
  ageLimitedCacheKey,
  fetchAgeLimitedCounts,
} from '../data/events/feeds/ageLimited';
import { QueryCache } from '../data/kit/queryCache';
import { isViewerAgeUnknown } from '../data/people/viewerAge';
import type { FeedFilter } from './feedFilter';
import { hiddenEventsText } from './hiddenEventsText';

interface HiddenEventsOptions {
  filter: FeedFilter;
  userId: string | null;
  isReady: boolean;
  near: LatLon | null;
}

/**
 * Returns the text about nearby events that are hidden because the user's age is unknown. The backend counts
 * them, as only a few are loaded.
 */
export function useHiddenEventsText({ filter, userId, isReady, near }: HiddenEventsOptions) {
  'use no memo'; // `isViewerAgeUnknown` reads a value that may have changed since the last render
  const { mode, category, query, range } = filter;
  const isShown =
    isReady && isViewerAgeUnknown(userId) && mode !== 'mine' && mode !== 'following' && !query && !range;
  const key = isShown ? ageLimitedCacheKey(near, category) : '';
  const [response, setResponse] = useState(() => ({ key, rows: QueryCache.get<AgeLimitedCount[]>(key) }));
  useEffect(() => {
    if (!key) return;
    let isCurrent = true;
    void fetchAgeLimitedCounts(near, category).then((rows) => {
      if (isCurrent && rows)
        setResponse((now) => (now.key === key && now.rows === rows ? now : { key, rows }));
    });
    return () => {
      isCurrent = false;
    };
  }, [key]);
  return response.key === key ? hiddenEventsText(response.rows?.[0], !!near) : null;
}
