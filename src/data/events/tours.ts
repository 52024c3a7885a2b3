import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { isWithinKm, type LatLon } from '../../core/geo';
import { DAY_MS, instantAt } from '../../core/time/time';
import type { Event, Row } from '../records';
import { selectEvents } from './feeds/eventQuery';

interface TourStopFields {
  series_id?: string | null;
  event_date?: string | null;
  event_time?: string | null;
  city?: string | null;
  lat?: number | null;
  lon?: number | null;
  tour_stop_index?: number | null;
  tour_stops?: number | null;
  tour_cities?: number | null;
}

export interface TourCard {
  _tourStopCount: number;
  _tourCityCount: number;
  _tourStopIndex: number | null;
  _isTourCard: true;
}

export type EventSeries = Row<'event_series'>;

const startTimeOf = ({ event_date, event_time }: TourStopFields) =>
  (event_date && instantAt(event_date, event_time || '00:00')?.getTime()) || null;

/**
 * Returns the stop that represents the tour: the next one nearby, else the next, the last, or the first in
 * the list.
 */
function pickTourStop<T extends TourStopFields>(stops: T[], near: LatLon | null, now: number): T {
  const dated = stops
    .map((stop) => ({ stop, start: startTimeOf(stop) }))
    .filter((entry): entry is { stop: T; start: number } => entry.start !== null)
    .sort((a, b) => a.start - b.start);
  const upcoming = dated.filter(({ start }) => start >= now - DAY_MS);
  const next = upcoming.find(({ stop }) => near && isWithinKm(near, stop)) ?? upcoming[0] ?? dated.at(-1);
  return next?.stop ?? stops[0];
}

/** Replaces the stops of each tour with one card, at the position of its next stop. */
export function collapseTourStops<T extends TourStopFields>(
  events: T[] | null | undefined,
  near: LatLon | null = null,
  now = Date.now(),
): (T & Partial<TourCard>)[] {
  if (!Array.isArray(events)) return events ?? [];
  const tours = new Map<string, T[]>();
  for (const event of events) {
    if (!event.series_id) continue;
    const stops = tours.get(event.series_id);
    if (stops) stops.push(event);
    else tours.set(event.series_id, [event]);
  }
  if (!tours.size) return events;
  const cards = new Map<T, TourCard>();
  for (const stops of tours.values()) {
    const shownStop = pickTourStop(stops, near, now);
    const cities = new Set(stops.map(({ city }) => city?.trim().toLowerCase()).filter(Boolean));
    cards.set(shownStop, {
      // The list may contain only some of the tour's stops, so prefer the stored totals.
      _tourStopCount: shownStop.tour_stops ?? stops.length,
      _tourCityCount: shownStop.tour_cities ?? cities.size,
      _tourStopIndex: shownStop.tour_stop_index ?? null,
      _isTourCard: true,
    });
  }
  return events
    .filter((event) => !event.series_id || cards.has(event))
    .map((event) => (event.series_id ? { ...event, ...cards.get(event) } : event));
}

export async function getTour(seriesId: string | null | undefined): Promise<EventSeries | null> {
  if (!seriesId) return null;
  return callRead(
    'getTour',
    () => backendClient.from('event_series').select().eq('id', seriesId).maybeSingle(),
    { fallback: null },
  );
}

export type TourStop = Pick<
  Event,
  | 'id'
  | 'title'
  | 'city'
  | 'address'
  | 'lat'
  | 'lon'
  | 'event_date'
  | 'event_time'
  | 'tour_stop_index'
  | 'cover_url'
  | 'cover_image'
  | 'price'
  | 'going'
  | 'capacity'
>;

export async function getTourStops(seriesId: string | null | undefined): Promise<TourStop[]> {
  if (!seriesId) return [];
  const stops = await callRead('getTourStops', () =>
    selectEvents(
      'id, title, city, address, lat, lon, event_date, event_time, tour_stop_index, cover_url, cover_image, price, going, capacity',
      { includesUnlisted: true },
    )
      .eq('series_id', seriesId)
      .order('tour_stop_index')
      .order('event_date'),
  );
  return (stops ?? []) as unknown as TourStop[];
}
