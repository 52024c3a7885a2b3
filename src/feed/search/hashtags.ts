import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';

const MAX_ROWS = 100;
const MAX_HASHTAGS = 20;

export interface TagCount {
  tag: string;
  count: number;
}

/** Every "#word" of a text, in lower case and without its "#". */
export const extractHashtags = (text: string | null | undefined): string[] =>
  [...(text ?? '').matchAll(/#([a-z\d_]+)/gi)].map(([, tag]) => tag.toLowerCase());

/** The most used tags of all texts. */
export function aggregateTags(texts: readonly (string | null | undefined)[]): TagCount[] {
  const counts: Record<string, number> = Object.create(null);
  for (const tag of texts.flatMap(extractHashtags)) counts[tag] = (counts[tag] ?? 0) + 1;
  return Object.entries(counts)
    .map(([tag, count]) => ({ tag, count }))
    .sort((a, b) => b.count - a.count)
    .slice(0, MAX_HASHTAGS);
}

/** Whoever repeats a tag in one text would lead everybody's search with it. */
const uniqueHashtagsOf = (text: string | null) =>
  [...new Set(extractHashtags(text))].map((tag) => `#${tag}`).join(' ');

/** What people write about these days: out of the newest events and echoes. */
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
