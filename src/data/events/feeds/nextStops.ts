import { callRead } from '../../../core/backend/requests';
import { formatTimeOfDay, localDay } from '../../../core/time/time';
import { loadViewerAge } from '../../people/viewerAge';
import type { Event } from '../../records';
import { filterByViewerAge } from '../contentRating';
import { normalizeEvents } from '../normalizeEvent';
import { selectEvents } from './eventQuery';

const EVENT_COLUMNS =
  'id, author_id, title, description, category, status, event_date, event_time, end_date, end_time, date_time, venue_name, city, lat, lon, vibe_count, going, cover_url, media, media_urls, min_age, age_min';
const MAX_EVENTS = 40;

interface NextStopsRequest {
  event: Pick<Event, 'id' | 'city'>;
  userId: string | null;
  /** Time range in which the events start. */
  from: Date;
  to: Date;
}

/**
 * Returns a filter for start times within a range of less than a day. Events without a time match on their
 * day.
 */
function startTimeFilter(from: Date, to: Date) {
  const [first, last] = [localDay(from), localDay(to)];
  const [after, before] = [
    `event_time.gte.${formatTimeOfDay(from)}`,
    `event_time.lte.${formatTimeOfDay(to)}`,
  ];
  const hours =
    first === last
      ? [`and(event_date.eq.${first},${after},${before})`]
      : [`and(event_date.eq.${first},${after})`, `and(event_date.eq.${last},${before})`];
  return [...hours, `and(event_date.in.(${first},${last}),event_time.is.null)`].join(',');
}

/**
 * Returns events in the same city that start in this time range and suit the viewer's age, most liked first.
 */
export async function readNextStops({ event, userId, from, to }: NextStopsRequest) {
  const [rows, age] = await Promise.all([
    callRead('readNextStops', () =>
      selectEvents(EVENT_COLUMNS)
        .eq('city', event.city ?? '')
        .neq('id', event.id)
        .or(startTimeFilter(from, to))
        .order('vibe_count', { ascending: false })
        .order('id')
        .limit(MAX_EVENTS),
    ),
    loadViewerAge(userId),
  ]);
  return (
    rows &&
    filterByViewerAge(normalizeEvents(rows), age, ({ title, description }) => `${title} ${description ?? ''}`)
  );
}
