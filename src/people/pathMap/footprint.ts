import { projector, type Spot, spotOf, windowOf } from '../../core/geo';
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
const EDGE = 28;
const PARALLEL = 0.001;

/** Where two segments cross, ends included; null when they don't, or run side by side. */
export function segmentsIntersect(p1: Point, p2: Point, p3: Point, p4: Point): Point | null {
  const r = { x: p2.x - p1.x, y: p2.y - p1.y };
  const s = { x: p4.x - p3.x, y: p4.y - p3.y };
  const d = r.x * s.y - r.y * s.x;
  if (Math.abs(d) < PARALLEL) return null;
  const t = ((p3.x - p1.x) * s.y - (p3.y - p1.y) * s.x) / d;
  const u = ((p3.x - p1.x) * r.y - (p3.y - p1.y) * r.x) / d;
  return t >= 0 && t <= 1 && u >= 0 && u <= 1 ? { x: p1.x + t * r.x, y: p1.y + t * r.y } : null;
}

const endsOf = ({ origin_lat, origin_lon, dest_lat, dest_lon }: PathRow) =>
  [spotOf({ lat: origin_lat, lon: origin_lon }), spotOf({ lat: dest_lat, lon: dest_lon })].filter(
    (spot): spot is Spot => !!spot,
  );

/**
 * Planned stops on a canvas, the ways from each to the next, and where these cross. Former ways widen what the canvas
 * holds, and are not drawn.
 */
export function footprint(stops: readonly PlannedStop[], paths: readonly PathRow[], { width, height }: Size) {
  const all = windowOf([...stops, ...paths.flatMap(endsOf)]) ?? { south: 0, west: 0, north: 1, east: 1 };
  const project = projector(all, width, height, EDGE);
  const points = stops.map(({ id, lat, lon }) => ({ id, ...project(lat, lon) }));
  const legs = points.slice(1).map((to, before) => ({ from: points[before], to }));
  // Legs that follow each other share a stop.
  const crossings = legs.flatMap((one, at) =>
    legs.slice(at + 2).flatMap((other) => segmentsIntersect(one.from, one.to, other.from, other.to) ?? []),
  );
  return { points, legs, crossings };
}

/** Those that lie on one spot count once. */
export const apart = (points: Point[], least: number) =>
  points.filter(
    (point, at) =>
      !points.slice(0, at).some((other) => Math.hypot(point.x - other.x, point.y - other.y) < least),
  );

/** What the canvas shows: a trip next month would press the coming week into one corner. */
export function comingWeek(stops: readonly PlannedStop[], today: string) {
  const last = addDays(today, 6);
  const week = stops.filter(({ events }) => (events.event_date ?? '') <= last);
  // One stop alone makes no way.
  return week.length > 1 ? week : stops;
}

const CANVAS = { width: 1000, height: 1000 };

/** The planned days in four numbers. Crossings are those that the canvas shows, whatever its size. */
export const pathFigures = (stops: readonly PlannedStop[], paths: readonly PathRow[], today: string) => ({
  totalPaths: paths.length + Math.max(0, stops.length - 1),
  citiesVisited: new Set(stops.flatMap(({ events }) => events.city?.trim() || [])).size,
  eventsAttended: new Set(stops.map(({ event_id }) => event_id)).size,
  intersections: footprint(comingWeek(stops, today), paths, CANVAS).crossings.length,
});
