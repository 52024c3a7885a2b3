import { useEffect, useState } from 'react';
import type { Spot } from '../core/geo';
import { type AgeLimited, ageLimitedKey, fetchAgeLimited } from '../data/events/feeds/ageLimited';
import { QueryCache } from '../data/kit/queryCache';
import { isAgeMissing } from '../data/people/viewerAge';
import type { FeedFilter } from './filter';
import { hiddenSoonText } from './hiddenSoon';

interface HiddenSoonOptions {
  filter: FeedFilter;
  userId: string | null;
  isReady: boolean;
  near: Spot | null;
}

/** Returns what the feed says of nearby events that an unknown age hides. The database counts them: few are loaded. */
export function useHiddenSoon({ filter, userId, isReady, near }: HiddenSoonOptions) {
  'use no memo'; // `isAgeMissing` reads what was loaded since the last render
  const { mode, category, query, range } = filter;
  const isShown =
    isReady && isAgeMissing(userId) && mode !== 'mine' && mode !== 'following' && !query && !range;
  const key = isShown ? ageLimitedKey(near, category) : '';
  const [response, setResponse] = useState(() => ({ key, rows: QueryCache.get<AgeLimited[]>(key) }));
  useEffect(() => {
    if (!key) return;
    let isCurrent = true;
    void fetchAgeLimited(near, category).then((rows) => {
      if (isCurrent && rows)
        setResponse((now) => (now.key === key && now.rows === rows ? now : { key, rows }));
    });
    return () => {
      isCurrent = false;
    };
  }, [key]);
  return response.key === key ? hiddenSoonText(response.rows?.[0], !!near) : null;
}
