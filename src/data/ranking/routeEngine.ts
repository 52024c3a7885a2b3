import { GeoUtils } from '../../core/geo';
import { instantAt } from '../../core/time/time';
import { HotspotManager } from './discoveryManager';

interface LatLon {
  lat: number;
  lon: number;
}

interface PinnedEvent {
  event_date?: string | null;
  event_time?: string | null;
  lat?: number | null;
  lon?: number | null;
}

const kmBetween = (a: LatLon, b: LatLon) => GeoUtils.getDistance(a.lat, a.lon, b.lat, b.lon);

/** Sorts places into a route. Nearby ones come first, but busy places justify a detour. */
export function sortByRoute<T extends LatLon>(events: T[], start: LatLon, hotspots: LatLon[]): T[] {
  const isBusy = new Map(events.map((event) => [event, hotspots.some((spot) => kmBetween(event, spot) < 1)]));
  const remaining = [...events];
  const path: T[] = [];
  let here = start;
  while (remaining.length) {
    const scores = remaining.map((event) => (isBusy.get(event) ? 20 : 0) - 0.5 * kmBetween(here, event));
    const [next] = remaining.splice(scores.indexOf(Math.max(...scores)), 1);
    path.push(next);
    here = next;
  }
  return path;
}

export const RouteEngine = {
  /** Returns the best order for visiting pinned events. Events without a date or location are omitted. */
  async calculateOptimalPath<T extends PinnedEvent>(events: T[], start: LatLon | null = null): Promise<T[]> {
    const startOf = ({ event_date, event_time }: T) =>
      instantAt(event_date!, event_time || '00:00')?.getTime() ?? 0;
    const positionedEvents = events
      .filter(({ event_date, lat, lon }) => event_date && lat && lon)
      .sort((a, b) => startOf(a) - startOf(b)) as (T & LatLon)[];
    if (positionedEvents.length < 2) return positionedEvents;
    const from = start ?? positionedEvents[0];
    return sortByRoute(positionedEvents, from, await HotspotManager.findHotspots(from.lat, from.lon, 20));
  },

  /** Returns the length in kilometres with one decimal, and the estimated travel time. */
  getRouteStats(
    path: LatLon[],
  ): { distance: 0; count: number } | { distance: string; count: number; estimatedTravelTimeMins: number } {
    if (path.length < 2) return { distance: 0, count: path.length };
    const km = path.slice(1).reduce((sum, stop, index) => sum + kmBetween(path[index], stop), 0);
    return { distance: km.toFixed(1), count: path.length, estimatedTravelTimeMins: Math.round(km * 2.5) };
  },
};
