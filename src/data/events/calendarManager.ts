import { callRead } from '../../core/backend/requests';
import { utcDay } from '../../core/time/time';
import { keyOf } from '../kit/cacheKeys';
import { cachedRead } from '../kit/queryCache';
import type { Event } from '../records';
import { selectEvents } from './eventQuery';
import { normalizeEvents } from './normalizeEvent';

const COLUMNS =
  'id, title, event_date, event_time, category, category_color, venue_name, going, vibe_count, media, price';

/** A month without events is cached, a failed read is not. */
async function read(
  key: string,
  label: string,
  request: () => ReturnType<typeof selectEvents>,
): Promise<Event[]> {
  const load = async () => {
    const rows = await callRead(label, request);
    return rows && normalizeEvents(rows);
  };
  return (await cachedRead(key, load)) ?? [];
}

export const CalendarManager = {
  /** The month counts from 0. */
  fetchMonthEvents(year: number, month: number) {
    const days = new Date(year, month + 1, 0).getDate();
    const name = `${year}-${String(month + 1).padStart(2, '0')}`;
    return read(keyOf('cal', year, month), 'CalendarManager.fetchMonthEvents', () =>
      selectEvents(COLUMNS)
        .gte('event_date', `${name}-01`)
        .lte('event_date', `${name}-${days}`)
        .order('event_date')
        .limit(60),
    );
  },

  fetchUpcoming(limit = 10) {
    return read(keyOf('upcoming', limit), 'CalendarManager.fetchUpcoming', () =>
      selectEvents(COLUMNS).gte('event_date', utcDay()).order('event_date').limit(limit),
    );
  },
};
