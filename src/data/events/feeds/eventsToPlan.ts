import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { LatLon } from '../../../core/geo';
import { loadViewerAge } from '../../people/viewerAge';
import type { Event } from '../../records';
import { filterByViewerAge } from '../contentRating';
import { normalizeEvents } from '../normalizeEvent';

interface PlanRequest {
  /** Days, both included. */
  from: string;
  to: string;
  position: LatLon | null;
  radiusKm: number;
}

/** With the days it is suggested for: a festival's are several. */
export type EventSuggestion = Event & { days?: string[] };

/**
 * The best few events of each day, near a place and in its region, that the person may visit and has neither posted nor
 * answered. Undefined when they could not be read.
 */
export async function readEventSuggestions(userId: string, { from, to, position, radiusKm }: PlanRequest) {
  const [rows, age] = await Promise.all([
    callRead('readEventsToPlan', () =>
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
