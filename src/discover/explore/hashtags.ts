import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { keyOf } from '../../data/kit/cacheKeys';
import { cachedRead } from '../../data/kit/queryCache';

const KEPT = 12;
/** In every language of the country: "#café" is one word. */
const TAG = /#[\p{L}\p{M}\p{N}_]+/gu;

/** The hashtags of these captions, the most used first. */
export function countTags(captions: readonly (string | null)[]) {
  const counts = new Map<string, number>();
  for (const caption of captions)
    for (const [tag] of (caption ?? '').toLowerCase().matchAll(TAG))
      counts.set(tag, (counts.get(tag) ?? 0) + 1);
  return [...counts]
    .map(([tag, count]) => ({ tag, count }))
    .sort((a, b) => b.count - a.count)
    .slice(0, KEPT);
}

/** What this week's reels are about; undefined when they could not be read. */
export const fetchTrendingTags = () =>
  cachedRead(keyOf('trending_tags'), async () => {
    const captions = await callRead('fetchTrendingTags', () => backendClient.rpc('newest_captions'));
    return captions && countTags(captions);
  });
