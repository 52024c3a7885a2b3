import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { Spot } from '../../../core/geo';
import { loadViewerAge } from '../../people/viewerAge';
import type { Event } from '../../records';
import { filterByViewerAge } from '../contentRating';
import { normalizeEvents } from '../normalizeEvent';

interface Wanted {
  /** Days, both included. */
  from: string;
  to: string;
  position: Spot | null;
  radiusKm: number;
}

/** With the days it is suggested for: a festival's are several. */
export type EventToPlan = Event & { days?: string[] };

/**
 * The best few events of each day, near a place and in its region, that the person may visit and has neither posted nor
 * answered. Undefined when they could not be read.
 */
export async function readEventsToPlan(userId: string, { from, to, position, radiusKm }: Wanted) {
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
  return rows && filterByViewerAge<EventToPlan>(normalizeEvents(rows as object[]), age);
}
