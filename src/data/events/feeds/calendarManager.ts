import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { LatLon } from '../../../core/geo';
import { DEFAULT_EVENT_TIME, formatTimeOfDay, localDay } from '../../../core/time/time';
import { queryKey } from '../../kit/cacheKeys';
import { cachedRead } from '../../kit/queryCache';
import type { Event } from '../../records';
import { requestPlannedEvents } from '../door/ownTickets';
import { normalizeEvent, normalizeEvents } from '../normalizeEvent';
import { categoriesOfFilter } from './categoryFilters';
import { selectEvents } from './eventQuery';

const EVENT_COLUMNS =
  'id, author_id, title, category, categories, category_color, event_date, event_time, end_date, end_time, venue_name, address, city, price, rsvp_tiers, full_tiers, media, media_urls, cover_url, cover_image, image_url, vibe_count, going, status, deleted_at, auto_hidden';
const PAGE_SIZE = 40;
/** Enough for a user who goes out every night for two years. */
const MAX_RSVPS = 800;

export interface DaySummary {
  /** "YYYY-MM-DD" */
  day: string;
  total: number;
  /** Number of events that start on this day. */
  begun: number;
  going: number;
  categories: string[];
  has_free: boolean;
}

export interface CalendarFilter {
  from: string;
  to: string;
  /** Feed filter key; "all" applies no filter. */
  category: string;
  freeOnly: boolean;
}

export interface CalendarPageData {
  events: Event[];
  total: number;
}

export interface OwnRsvp {
  answer: 'going' | 'maybe';
  event: Event;
}

/** Reads events by date. All methods return undefined if the request fails. */
export const CalendarManager = {
  /** Returns the days with events in a month, and those within ten days of today. */
  fetchDays: (month: string): Promise<DaySummary[] | undefined> =>
    cachedRead(queryKey('cal', month), () =>
      callRead('CalendarManager.fetchDays', () => backendClient.rpc('event_days', { p_month: month })),
    ),

  /**
   * Returns a page sorted by day and time. Nearby events come first on each day, and events that were over at
   * `at` come last. Further pages must pass the same `at` and `near`.
   */
  async fetchPage(
    filter: CalendarFilter,
    at = new Date(),
    offset = 0,
    size = PAGE_SIZE,
    near: LatLon | null = null,
  ): Promise<CalendarPageData | undefined> {
    const categories = categoriesOfFilter(filter.category);
    const page = (await callRead('CalendarManager.fetchPage', () =>
      backendClient.rpc('events_by_time', {
        p_from: filter.from,
        p_to: filter.to,
        p_categories: categories ? [...categories] : undefined,
        p_free: filter.freeOnly,
        p_limit: size,
        p_offset: offset,
        p_at: at.toISOString(),
        p_lat: near?.lat,
        p_lon: near?.lon,
      }),
    )) as { events: object[]; total: number } | undefined;
    return page && { total: page.total, events: normalizeEvents(page.events) };
  },

  /** Returns the next events to start, optionally without those of one day. */
  fetchUpcoming(limit = 10, now = new Date(), withoutDay = ''): Promise<Event[] | undefined> {
    const today = localDay(now);
    const time = formatTimeOfDay(now);
    const untimed = time <= DEFAULT_EVENT_TIME ? ',event_time.is.null' : '';
    return cachedRead(queryKey('upcoming', limit, withoutDay), async () => {
      const rows = await callRead('CalendarManager.fetchUpcoming', () => {
        const upcoming = selectEvents(EVENT_COLUMNS)
          .gte('event_date', today)
          .or(`event_date.gt.${today},event_time.gte.${time}${untimed}`);
        return (withoutDay ? upcoming.neq('event_date', withoutDay) : upcoming)
          .order('event_date')
          .order('event_time')
          .limit(limit);
      });
      return rows && normalizeEvents(rows);
    });
  },

  /** Returns events with a "going" or "maybe" RSVP of the signed-in user. */
  async fetchAnswered(userId: string): Promise<OwnRsvp[] | undefined> {
    const rows = await callRead('CalendarManager.fetchAnswered', () =>
      backendClient
        .from('event_rsvps')
        .select(`event_id, status, events(${EVENT_COLUMNS})`)
        .eq('user_id', userId)
        .in('status', ['going', 'maybe'])
        .is('events.deleted_at', null)
        .order('created_at', { ascending: false })
        .limit(MAX_RSVPS),
    );
    // A missing event was deleted or suspended. For suspended events, only the ticket's data is readable.
    const isUnread = rows?.some(({ events }) => !events);
    const plans = isUnread
      ? await callRead('CalendarManager.requestPlannedEvents', () => requestPlannedEvents())
      : [];
    // Incomplete data would hide a valid ticket.
    if (!plans) return undefined;
    return rows?.flatMap(({ event_id, status, events }) => {
      const event = events ? normalizeEvent(events) : plans.find((plan) => plan.event.id === event_id)?.event;
      return event ? { answer: status as OwnRsvp['answer'], event } : [];
    });
  },
};
