import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';

const READ = 100;
const SHOWN = 20;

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
    .slice(0, SHOWN);
}

/** Whoever repeats a tag in one text would lead everybody's search with it. */
const eachOnce = (text: string | null) =>
  [...new Set(extractHashtags(text))].map((tag) => `#${tag}`).join(' ');

/** What people write about these days: out of the newest events and echoes. */
export async function loadHashtags(): Promise<TagCount[]> {
  const newest = { ascending: false };
  const [events, echoes] = await Promise.all([
    callRead('HashtagStrip.events', () =>
      backendClient
        .from('events')
        .select('description')
        .not('description', 'is', null)
        .eq('stands_last', false)
        .order('new_since', newest)
        .limit(READ),
    ),
    callRead('HashtagStrip.echoes', () => backendClient.rpc('newest_echoes', { p_limit: READ })),
  ]);
  if (!events) return [];
  return aggregateTags([...events.map(({ description }) => description), ...(echoes ?? [])].map(eachOnce));
}
