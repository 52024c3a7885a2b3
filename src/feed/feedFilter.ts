import { isOver } from '../data/events/eventHours';
import { isInDayRange } from '../data/events/feeds/dayOrder';
import { matchesCategories } from '../data/events/feeds/matchesCategories';
import { parseSearchDay } from '../data/events/feeds/parseSearchDay';
import type { Event } from '../data/records';
import { getCategoryLabel, getEventCategoryLabel } from '../eventkit/categories';
import type { DateFilterValue, DateRange } from './search/dateFilter';

/** Lists of the feed in display order. */
export const FEED_MODES = [
  { key: 'upcoming', label: 'Upcoming', icon: 'calendar', forMembers: false },
  { key: 'all', label: 'For You', icon: 'home', forMembers: false },
  { key: 'following', label: 'Following', icon: 'users', forMembers: true },
  { key: 'mine', label: 'Mine', icon: 'user', forMembers: true },
] as const;

export type FeedMode = (typeof FEED_MODES)[number]['key'];

/** Returns whether the list is ranked. Ranked lists are reshuffled on every refresh. */
export const isRankedMode = (mode: FeedMode) => mode === 'all' || mode === 'following';

export interface FeedFilter {
  mode: FeedMode;
  /** Key of the category filter; `all` disables it. */
  category: string;
  /** Event categories that match the filter. */
  kinds: ReadonlySet<string> | null;
  date: DateFilterValue;
  range: DateRange | null;
  /** Search text, updated after the user stops typing. */
  query: string;
}

export const INITIAL_FILTER: FeedFilter = {
  mode: 'upcoming',
  category: 'all',
  kinds: null,
  date: 'any',
  range: null,
  query: '',
};

/** Returns whether a category, date or search filter is active. */
export const hasActiveFilter = ({ category, date, query }: FeedFilter) =>
  category !== 'all' || date !== 'any' || !!query.trim();

/**
 * Returns filter changes that would show more events, each removing one filter. A search in "Upcoming" can
 * also be extended to past events.
 */
export function widerFilterOptions({ mode, category, date, query }: FeedFilter) {
  const options: { label: string; change: Partial<FeedFilter> }[] = [];
  const isUpcoming = mode === 'upcoming';
  const verb = query.trim() ? 'Search' : 'Show';
  if (date !== 'any')
    options.push({
      label: `${verb} all ${isUpcoming ? 'coming ' : ''}dates`,
      change: { date: INITIAL_FILTER.date, range: null },
    });
  else if (isUpcoming && query.trim()) options.push({ label: 'Search all dates', change: { mode: 'all' } });
  if (category !== 'all')
    options.push({ label: `${verb} all categories`, change: { category: 'all', kinds: null } });
  return options;
}

/** Returns the texts that a search looks at: the event's own, its location, categories and host. */
const searchableTextsOf = ({ profiles, ...event }: Event) => [
  event.title,
  event.description,
  event.venue_name,
  event.address,
  event.city,
  event.category,
  getCategoryLabel(event.category),
  getEventCategoryLabel(event),
  profiles?.username,
  profiles?.display_name,
];

/** Punctuation around a word. Characters within it belong to the word, as in "R&B". */
const OUTER_PUNCTUATION = /^[.:!?()"“”·–—&+|/#-]+|[.:!?()"“”·–—&+|/#-]+$/g;

/** Removes apostrophes: people often omit them, and phones insert different ones. */
const normalizeText = (text: string) => text.toLowerCase().replace(/['‘’`´]/g, '');

/**
 * Returns whether the event contains all words of the query, in any field. Keep in sync with
 * `app.events_containing` in the database.
 */
const containsAllWords = (event: Event, query: string) => {
  const text = normalizeText(searchableTextsOf(event).join(' '));
  return normalizeText(query)
    .replace(/([^\s\d/-]{2})[/-](?=[^\s\d/-]{2})/g, '$1 ')
    .split(/[\s,;]+@?|^@/)
    .every((queryWord) =>
      text.includes(queryWord.replace(OUTER_PUNCTUATION, '').replace(/(...[^s])s$/, '$1')),
    );
};

/**
 * Returns whether the event matches the text, or the text without a date in it ("jazz saturday"). Keep in
 * sync with `find_events` in the database.
 */
function matchesQuery(event: Event, query: string, now: Date) {
  if (containsAllWords(event, query)) return true;
  const day = parseSearchDay(query, now);
  return !!day && isInDayRange(event, day, now) && containsAllWords(event, day.named);
}

/**
 * Returns whether an event matches the feed's filter. Applies the search to lists that were loaded without
 * it: "Upcoming" during the request, and trending events.
 */
export const matchesFeedFilter = (
  event: Event,
  { mode, kinds, range, query }: FeedFilter,
  now: Date,
  isSearched = mode !== 'upcoming',
) =>
  matchesCategories(event, kinds) &&
  (!range || isInDayRange(event, range, now)) &&
  (isSearched || matchesQuery(event, query, now));

interface FilterViewer {
  userId: string | null;
  isFollowing: (userId: string) => boolean;
}

/** Returns whether a newly posted event belongs in the open list. */
export function isInFeedList(event: Event, filter: FeedFilter, viewer: FilterViewer, now: Date): boolean {
  const { mode, kinds, range, query } = filter;
  if (
    !matchesCategories(event, kinds) ||
    (range && !isInDayRange(event, range, now)) ||
    !matchesQuery(event, query, now)
  )
    return false;
  if (mode === 'mine') return event.author_id === viewer.userId;
  // Events of hosts whose profile the viewer can't read are never listed here (see `selectEvents`).
  if (mode === 'following') return event.profiles !== null && viewer.isFollowing(event.author_id);
  // If a host adds many events at once, most of them are ranked further down.
  if (mode === 'all') return !(String(event.new_since) < String(event.created_at));
  return !!event.event_date && !isOver(event, now);
}
