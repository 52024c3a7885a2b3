import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import { answerAs, wholeOrFewer } from '../../kit/cachedWays';
import type { Event } from '../../records';
import { normalizeEvents } from '../normalizeEvent';
import { askedFor, searchText, selectEvents, type Wanted } from './eventQuery';
import { typedDay } from './typedDay';

const searchPeople = (text: string) =>
  backendClient
    .rpc('search_people', { p_query: text, p_limit: 10 })
    .select('id, username, display_name, avatar_url, bio, location, vibe_score');

export interface Found {
  events: Event[];
  users: FoundPerson[];
}

export interface FoundPerson {
  id: string;
  username: string;
  display_name: string | null;
  avatar_url: string | null;
  bio: string | null;
  location: string | null;
  vibe_score: number;
}

/** Coming events first, and people. Undefined when it could not be read. */
export async function searchAll(typed: string, wanted?: Wanted): Promise<Found | undefined> {
  const text = searchText(typed);
  if (!text) return { events: [], users: [] };
  const everywhere = async () => {
    const people = searchPeople(text).then(({ data }) => (data ?? []) as FoundPerson[]);
    const events = backendClient
      .rpc('search_events_fts', {
        search_query: text,
        limit_count: 20,
        p_day: typedDay(text, new Date()),
        ...askedFor(wanted),
      })
      .select('*, profiles(id, username, avatar_url)');
    return answerAs(events, async (rows): Promise<Found> => {
      return { events: normalizeEvents(rows), users: await people };
    });
  };
  const eventsAlone = (columns: string) => () =>
    answerAs(
      selectEvents(columns, { text, wanted }).order('vibe_count', { ascending: false }).limit(15),
      (rows): Found => ({ events: normalizeEvents(rows), users: [] }),
    );
  const found = await callRead(
    'FeedManager.searchAll',
    wholeOrFewer(
      everywhere,
      eventsAlone('id, title, media, vibe_count, event_date, venue_name, category, categories'),
    ),
    undefined,
    { attemptsPerTier: 2, baseMs: 200 },
  );
  return found ?? undefined;
}
