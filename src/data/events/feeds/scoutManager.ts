import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { LatLon, MapBounds } from '../../../core/geo';
import type { Event } from '../../records';
import { normalizeEvent, normalizeEvents } from '../normalizeEvent';
import { categoriesOfChip } from './categoryAliases';

/** What a list or a map of events is narrowed to. */
export interface ScoutFilter {
  /** A chip of the Rovor in lower case; "all" narrows nothing. */
  category: string;
  /** Around here; without a place every radius finds all. */
  from: LatLon | null;
  /** Null = however far. */
  radiusKm: number | null;
  /** Only where people one follows are going. */
  crewOnly: boolean;
}

/** One event on a map, or several that lie close together. */
export interface MapMarker extends LatLon, MapBounds {
  total: number;
  /** The one event, when there is no other. */
  event: Event | null;
}

export interface ScoutPage {
  /** Nearest first, or soonest without a place. */
  events: Event[];
  /** How many there are in all. */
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

/** Events by where they are. Undefined when they could not be read. */
export const ScoutManager = {
  async fetchPage(filter: ScoutFilter, offset = 0, size = PAGE_SIZE): Promise<ScoutPage | undefined> {
    const page = (await callRead('ScoutManager.fetchPage', () =>
      backendClient.rpc('scout_events', { ...filterArgs(filter), p_limit: size, p_offset: offset }),
    )) as { events: object[]; total: number } | undefined;
    return page && { total: page.total, events: normalizeEvents(page.events) };
  },

  /** At most 100 marks for what a map shows; `step` is the width that a mark takes up, in degrees. */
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
