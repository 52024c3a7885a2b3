import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { LatLon } from '../../../core/geo';
import { loadViewerAge } from '../../people/viewerAge';
import type { Event } from '../../records';
import { filterByViewerAge } from '../contentRating';
import { normalizeEvents } from '../normalizeEvent';

interface PlanRequest {
  /** First and last day, inclusive. */
  from: string;
  to: string;
  position: LatLon | null;
  radiusKm: number;
}

/** An event with its suggested days; a festival can have several. */
export type EventSuggestion = Event & { days?: string[] };

/**
 * Returns the best few events of each day, near a location and in its region. Excludes the user's own events,
 * those with an RSVP and those above the user's age. Undefined if the request fails.
 */
export async function readEventSuggestions(userId: string, { from, to, position, radiusKm }: PlanRequest) {
  const [rows, age] = await Promise.all([
    callRead('readEventSuggestions', () =>
      backendClient.rpc('events_to_plan', {
        p_from: from,
        p_to: to,
        p_lat: position?.lat,
        p_lon: position?.lon,
        p_near_km: radiusKm,
      }),
    ),
    loadViewerAge(userId),
  ]);
  return rows && filterByViewerAge<EventSuggestion>(normalizeEvents(rows as object[]), age);
}
