import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { queryKey } from '../../data/kit/cacheKeys';
import { cachedRead } from '../../data/kit/queryCache';

const MAX_HASHTAGS = 12;
/** Supports all languages: "#café" is one hashtag. */
const HASHTAG = /#[\p{L}\p{M}\p{N}_]+/gu;

/** Returns the hashtags of these captions, most used first. */
export function topHashtags(captions: readonly (string | null)[]) {
  const counts = new Map<string, number>();
  for (const caption of captions)
    for (const [tag] of (caption ?? '').toLowerCase().matchAll(HASHTAG))
      counts.set(tag, (counts.get(tag) ?? 0) + 1);
  return [...counts]
    .map(([tag, count]) => ({ tag, count }))
    .sort((a, b) => b.count - a.count)
    .slice(0, MAX_HASHTAGS);
}

/** Returns this week's popular hashtags, or undefined if the request failed. */
export const fetchTrendingHashtags = () =>
  cachedRead(queryKey('trending_tags'), async () => {
    const captions = await callRead('fetchTrendingHashtags', () => backendClient.rpc('newest_captions'));
    return captions && topHashtags(captions);
  });
