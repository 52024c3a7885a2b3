import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import { mapResponse, withFewerColumns } from '../../kit/cachedReadWithFallback';
import type { Event } from '../../records';
import { normalizeEvents } from '../normalizeEvent';
import { type EventFilter, eventFilterArgs, selectEvents, toSearchText } from './eventQuery';
import { parseSearchDay } from './parseSearchDay';

const searchPeople = (text: string) =>
  backendClient
    .rpc('search_people', { p_query: text, p_limit: 10 })
    .select('id, username, display_name, avatar_url, bio, location, vibe_score');

export interface SearchResults {
  events: Event[];
  users: PersonResult[];
}

export interface PersonResult {
  id: string;
  username: string;
  display_name: string | null;
  avatar_url: string | null;
  bio: string | null;
  location: string | null;
  vibe_score: number;
}

/** Finds events, upcoming ones first, and people; undefined if the request fails. */
export async function searchAll(query: string, filter?: EventFilter): Promise<SearchResults | undefined> {
  const text = toSearchText(query);
  if (!text) return { events: [], users: [] };
  const fetchResults = async () => {
    const people = searchPeople(text).then(({ data }) => (data ?? []) as PersonResult[]);
    const events = backendClient
      .rpc('search_events_fts', {
        search_query: text,
        limit_count: 20,
        p_day: parseSearchDay(text, new Date()),
        ...eventFilterArgs(filter),
      })
      .select('*, profiles(id, username, avatar_url)');
    return mapResponse(events, async (rows): Promise<SearchResults> => {
      return { events: normalizeEvents(rows), users: await people };
    });
  };
  const eventsAlone = (columns: string) => () =>
    mapResponse(
      selectEvents(columns, { text, filter }).order('vibe_count', { ascending: false }).limit(15),
      (rows): SearchResults => ({ events: normalizeEvents(rows), users: [] }),
    );
  const results = await callRead(
    'FeedManager.searchAll',
    withFewerColumns(
      fetchResults,
      eventsAlone('id, title, media, vibe_count, event_date, venue_name, category, categories'),
    ),
    { attempts: 2 },
  );
  return results ?? undefined;
}
