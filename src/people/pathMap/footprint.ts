import { boundsOf, createProjection, type LatLon, latLonOf } from '../../core/geo';
import { addDays } from '../../core/time/time';
import type { PathRow, PlannedStop } from '../../data/people/pathMap';

export interface Point {
  x: number;
  y: number;
}

interface Size {
  width: number;
  height: number;
}

/** How far points stay from the canvas's edges. */
const CANVAS_MARGIN = 28;
const MIN_DETERMINANT = 0.001;

/** Where two segments cross, ends included; null when they don't, or run side by side. */
export function segmentsIntersect(p1: Point, p2: Point, p3: Point, p4: Point): Point | null {
  const r = { x: p2.x - p1.x, y: p2.y - p1.y };
  const s = { x: p4.x - p3.x, y: p4.y - p3.y };
  const d = r.x * s.y - r.y * s.x;
  if (Math.abs(d) < MIN_DETERMINANT) return null;
  const t = ((p3.x - p1.x) * s.y - (p3.y - p1.y) * s.x) / d;
  const u = ((p3.x - p1.x) * r.y - (p3.y - p1.y) * r.x) / d;
  return t >= 0 && t <= 1 && u >= 0 && u <= 1 ? { x: p1.x + t * r.x, y: p1.y + t * r.y } : null;
}

const pathEndpointsOf = ({ origin_lat, origin_lon, dest_lat, dest_lon }: PathRow) =>
  [latLonOf({ lat: origin_lat, lon: origin_lon }), latLonOf({ lat: dest_lat, lon: dest_lon })].filter(
    (spot): spot is LatLon => !!spot,
  );

/**
 * Planned stops on a canvas, the ways from each to the next, and where these cross. Former ways widen what the canvas
 * holds, and are not drawn.
 */
export function layoutFootprint(
  stops: readonly PlannedStop[],
  paths: readonly PathRow[],
  { width, height }: Size,
) {
  const all = boundsOf([...stops, ...paths.flatMap(pathEndpointsOf)]) ?? {
    south: 0,
    west: 0,
    north: 1,
    east: 1,
  };
  const project = createProjection(all, width, height, CANVAS_MARGIN);
  const points = stops.map(({ id, lat, lon }) => ({ id, ...project(lat, lon) }));
  const legs = points.slice(1).map((to, before) => ({ from: points[before], to }));
  // Legs that follow each other share a stop.
  const crossings = legs.flatMap((leg, index) =>
    legs
      .slice(index + 2)
      .flatMap((laterLeg) => segmentsIntersect(leg.from, leg.to, laterLeg.from, laterLeg.to) ?? []),
  );
  return { points, legs, crossings };
}

/** Those that lie on one spot count once. */
export const distinctPoints = (points: Point[], minDistance: number) =>
  points.filter(
    (point, index) =>
      !points
        .slice(0, index)
        .some((previous) => Math.hypot(point.x - previous.x, point.y - previous.y) < minDistance),
  );

/** What the canvas shows: a trip next month would press the coming week into one corner. */
export function stopsOfComingWeek(stops: readonly PlannedStop[], today: string) {
  const last = addDays(today, 6);
  const week = stops.filter(({ events }) => (events.event_date ?? '') <= last);
  // One stop alone makes no way.
  return week.length > 1 ? week : stops;
}

const STATS_CANVAS = { width: 1000, height: 1000 };

/** The planned days in four numbers. Crossings are those that the canvas shows, whatever its size. */
export const pathStatsOf = (stops: readonly PlannedStop[], paths: readonly PathRow[], today: string) => ({
  totalPaths: paths.length + Math.max(0, stops.length - 1),
  citiesVisited: new Set(stops.flatMap(({ events }) => events.city?.trim() || [])).size,
  eventsAttended: new Set(stops.map(({ event_id }) => event_id)).size,
  intersections: layoutFootprint(stopsOfComingWeek(stops, today), paths, STATS_CANVAS).crossings.length,
});
