import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';

const MAX_ROWS = 100;
const MAX_HASHTAGS = 20;

export interface TagCount {
  tag: string;
  count: number;
}

/** Returns all hashtags of a text in lower case without the "#". */
export const extractHashtags = (text: string | null | undefined): string[] =>
  [...(text ?? '').matchAll(/#([a-z\d_]+)/gi)].map(([, tag]) => tag.toLowerCase());

/** Counts the hashtags of all texts and returns them by frequency. */
export function aggregateTags(texts: readonly (string | null | undefined)[]): TagCount[] {
  const counts: Record<string, number> = Object.create(null);
  for (const tag of texts.flatMap(extractHashtags)) counts[tag] = (counts[tag] ?? 0) + 1;
  return Object.entries(counts)
    .map(([tag, count]) => ({ tag, count }))
    .sort((a, b) => b.count - a.count)
    .slice(0, MAX_HASHTAGS);
}

/** Count each hashtag once per text, so that repeating it doesn't push it to the top. */
const uniqueHashtagsOf = (text: string | null) =>
  [...new Set(extractHashtags(text))].map((tag) => `#${tag}`).join(' ');

/** Reads the most used hashtags of the latest events and echoes. */
export async function readTrendingHashtags(): Promise<TagCount[]> {
  const newest = { ascending: false };
  const [events, echoes] = await Promise.all([
    callRead('HashtagStrip.events', () =>
      backendClient
        .from('events')
        .select('description')
        .not('description', 'is', null)
        .eq('stands_last', false)
        .order('new_since', newest)
        .limit(MAX_ROWS),
    ),
    callRead('HashtagStrip.echoes', () => backendClient.rpc('newest_echoes', { p_limit: MAX_ROWS })),
  ]);
  if (!events) return [];
  return aggregateTags(
    [...events.map(({ description }) => description), ...(echoes ?? [])].map(uniqueHashtagsOf),
  );
}
