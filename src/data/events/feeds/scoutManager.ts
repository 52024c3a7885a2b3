import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { LatLon, MapBounds } from '../../../core/geo';
import type { Event } from '../../records';
import { normalizeEvent, normalizeEvents } from '../normalizeEvent';
import { categoriesOfChip } from './categoryAliases';

/** Filters for a list or map of events. */
export interface ScoutFilter {
  /** Filter chip in lower case; "all" applies no filter. */
  category: string;
  /** Centre of the search. Without it, the radius is ignored. */
  from: LatLon | null;
  /** Null for no limit. */
  radiusKm: number | null;
  /** Only events that followed people attend. */
  crewOnly: boolean;
}

/** A marker for one event, or for several close together. */
export interface MapMarker extends LatLon, MapBounds {
  total: number;
  /** Set if the marker stands for a single event. */
  event: Event | null;
}

export interface ScoutPage {
  /** Sorted by distance, or by start time without a location. */
  events: Event[];
  total: number;
}

function filterArgs({ category, from, radiusKm, crewOnly }: ScoutFilter) {
  const categories = categoriesOfChip(category);
  return {
    p_lat: from?.lat,
    p_lon: from?.lon,
    p_radius_km: (from && radiusKm) ?? undefined,
    p_categories: categories ? [...categories] : undefined,
    p_crew: crewOnly,
  };
}

const PAGE_SIZE = 40;

/** Finds events by location. All methods return undefined if the request fails. */
export const ScoutManager = {
  async fetchPage(filter: ScoutFilter, offset = 0, size = PAGE_SIZE): Promise<ScoutPage | undefined> {
    const page = (await callRead('ScoutManager.fetchPage', () =>
      backendClient.rpc('scout_events', { ...filterArgs(filter), p_limit: size, p_offset: offset }),
    )) as { events: object[]; total: number } | undefined;
    return page && { total: page.total, events: normalizeEvents(page.events) };
  },

  /** Returns up to 100 markers for the visible map. `step` is the width of a marker in degrees. */
  async fetchMarks(
    { south, west, north, east }: MapBounds,
    step: number,
    filter: ScoutFilter,
  ): Promise<MapMarker[] | undefined> {
    const marks = await callRead('ScoutManager.fetchMarks', () =>
      backendClient.rpc('map_events', {
        ...filterArgs(filter),
        p_south: south,
        p_west: west,
        p_north: north,
        p_east: east,
        p_step: step,
      }),
    );
    return marks?.map((mark) => ({ ...mark, event: normalizeEvent(mark.event as Event | null) }));
  },
};
