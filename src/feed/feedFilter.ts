import { isOver } from '../data/events/eventHours';
import { isInDayRange } from '../data/events/feeds/dayOrder';
import { matchesCategories } from '../data/events/feeds/matchesCategories';
import { parseSearchDay } from '../data/events/feeds/parseSearchDay';
import type { Event } from '../data/records';
import { getCategoryLabel, getEventCategoryLabel } from '../eventkit/categories';
import type { DateFilterValue, DateRange } from './search/dateFilter';

/** The lists of the feed, as its pills offer them. */
export const FEED_MODES = [
  { key: 'upcoming', label: 'Upcoming', icon: 'calendar', forMembers: false },
  { key: 'all', label: 'For You', icon: 'home', forMembers: false },
  { key: 'following', label: 'Following', icon: 'users', forMembers: true },
  { key: 'mine', label: 'Mine', icon: 'user', forMembers: true },
] as const;

export type FeedMode = (typeof FEED_MODES)[number]['key'];

/** These two are ranked, and dealt anew at every pull. */
export const isRankedMode = (mode: FeedMode) => mode === 'all' || mode === 'following';

export interface FeedFilter {
  mode: FeedMode;
  /** A feed filter's key; "all" filters nothing. */
  category: string;
  /** The categories that it finds. */
  kinds: ReadonlySet<string> | null;
  date: DateFilterValue;
  range: DateRange | null;
  /** The search text, once typing has paused. */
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

/** Something was chosen or typed: only what fits it is shown. */
export const hasActiveFilter = ({ category, date, query }: FeedFilter) =>
  category !== 'all' || date !== 'any' || !!query.trim();

/** What an empty list can let go of, one thing at a time. The search in "Upcoming" ends with what is past too. */
export function widerFilterOptions({ mode, category, date, query }: FeedFilter) {
  const wider: { label: string; change: Partial<FeedFilter> }[] = [];
  const isComing = mode === 'upcoming';
  const verb = query.trim() ? 'Search' : 'Show';
  if (date !== 'any')
    wider.push({
      label: `${verb} all ${isComing ? 'coming ' : ''}dates`,
      change: { date: INITIAL_FILTER.date, range: null },
    });
  else if (isComing && query.trim()) wider.push({ label: 'Search all dates', change: { mode: 'all' } });
  if (category !== 'all')
    wider.push({ label: `${verb} all categories`, change: { category: 'all', kinds: null } });
  return wider;
}

/** What a search looks at: the event's own words, where it is, of what kind, and who invites. */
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

/** Signs around a word; those within are part of it, as in "R&B". */
const OUTER_PUNCTUATION = /^[.:!?()"“”·–—&+|/#-]+|[.:!?()"“”·–—&+|/#-]+$/g;

/** People leave them out, and phones write them in several ways. */
const normalizeText = (text: string) => text.toLowerCase().replace(/['‘’`´]/g, '');

/**
 * Each typed word may stand in another place: "jazz, cape town", "stand-up", though not the parts of "5-a-side". The
 * backend's `app.events_containing` does the same.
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

/** "Jazz Saturday" is the jazz of that day, or an event that calls itself so; the backend's `find_events` agrees. */
function matchesQuery(event: Event, query: string, now: Date) {
  if (containsAllWords(event, query)) return true;
  const day = parseSearchDay(query, now);
  return !!day && isInDayRange(event, day, now) && containsAllWords(event, day.named);
}

/**
 * Whether an event is shown. The search narrows here what was not asked for with it: what "Upcoming" shows
 * until the answer is there, and what trends.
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

/** Whether an event that was posted just now belongs into the list that is open. */
export function isInFeedList(event: Event, filter: FeedFilter, viewer: FilterViewer, now: Date): boolean {
  const { mode, kinds, range, query } = filter;
  if (
    !matchesCategories(event, kinds) ||
    (range && !isInDayRange(event, range, now)) ||
    !matchesQuery(event, query, now)
  )
    return false;
  if (mode === 'mine') return event.author_id === viewer.userId;
  // That of a host whom the follower may not read is in no such list: see `selectEvents`.
  if (mode === 'following') return event.profiles !== null && viewer.isFollowing(event.author_id);
  // Of a whole programme that a host has entered, most stand further down.
  if (mode === 'all') return !(String(event.new_since) < String(event.created_at));
  return !!event.event_date && !isOver(event, now);
}
