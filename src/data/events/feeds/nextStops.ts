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
  /** When they start. */
  from: Date;
  to: Date;
}

/** The days and hours of a window that is shorter than a day; who names no hour may start in it. */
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

/** Events of the same city that start within these hours and are meant for the viewer's age, the liveliest first. */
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
