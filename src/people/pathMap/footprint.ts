import { boundsOf, createProjection, type LatLon } from '../../core/geo';
import { addDays } from '../../core/time/time';
import type { PlannedStop } from '../../data/people/pathMap';

export interface Point {
  x: number;
  y: number;
}

interface Size {
  width: number;
  height: number;
}

const CANVAS_MARGIN = 28;
const MIN_DETERMINANT = 0.001;

/** Returns the intersection of two segments, ends included; null if they don't cross or are parallel. */
export function segmentsIntersect(p1: Point, p2: Point, p3: Point, p4: Point): Point | null {
  const r = { x: p2.x - p1.x, y: p2.y - p1.y };
  const s = { x: p4.x - p3.x, y: p4.y - p3.y };
  const d = r.x * s.y - r.y * s.x;
  if (Math.abs(d) < MIN_DETERMINANT) return null;
  const t = ((p3.x - p1.x) * s.y - (p3.y - p1.y) * s.x) / d;
  const u = ((p3.x - p1.x) * r.y - (p3.y - p1.y) * r.x) / d;
  return t >= 0 && t <= 1 && u >= 0 && u <= 1 ? { x: p1.x + t * r.x, y: p1.y + t * r.y } : null;
}

/** A point on the canvas with its coordinates. */
export interface MapPoint extends Point, LatLon {}

/** Returns the coordinates of a point on a leg. */
function spotOnLeg({ x, y }: Point, from: MapPoint, to: MapPoint): MapPoint {
  const share = Math.hypot(x - from.x, y - from.y) / Math.hypot(to.x - from.x, to.y - from.y);
  return {
    x,
    y,
    lat: from.lat + share * (to.lat - from.lat),
    lon: from.lon + share * (to.lon - from.lon),
  };
}

/** Projects the planned stops, the legs between them and their crossings onto a canvas. */
export function layoutFootprint(stops: readonly PlannedStop[], { width, height }: Size) {
  const bounds = boundsOf([...stops]) ?? { south: 0, west: 0, north: 1, east: 1 };
  const project = createProjection(bounds, width, height, CANVAS_MARGIN);
  const points = stops.map(({ id, lat, lon }) => ({ id, lat, lon, ...project(lat, lon) }));
  const legs = points.slice(1).map((to, before) => ({ from: points[before], to }));
  // Consecutive legs share a stop, which isn't a crossing.
  const crossings = legs.flatMap((leg, index) =>
    legs.slice(index + 2).flatMap((laterLeg) => {
      const point = segmentsIntersect(leg.from, leg.to, laterLeg.from, laterLeg.to);
      return point ? [spotOnLeg(point, leg.from, leg.to)] : [];
    }),
  );
  return { points, legs, crossings };
}

/** Merges points that are closer than `minDistance`. */
export const distinctPoints = <P extends Point>(points: P[], minDistance: number) =>
  points.filter(
    (point, index) =>
      !points
        .slice(0, index)
        .some((previous) => Math.hypot(point.x - previous.x, point.y - previous.y) < minDistance),
  );

/**
 * Limits the map to the next seven days: a distant later trip would squeeze the other stops into a corner.
 */
export function stopsOfComingWeek(stops: readonly PlannedStop[], today: string) {
  const last = addDays(today, 6);
  const week = stops.filter(({ events }) => (events.event_date ?? '') <= last);
  // A path needs at least two stops.
  return week.length > 1 ? week : stops;
}

const STATS_CANVAS = { width: 1000, height: 1000 };

/**
 * Returns the stats of the planned path. Crossings are calculated on a canvas of fixed size, so that their
 * number doesn't depend on the screen.
 */
export const pathStatsOf = (stops: readonly PlannedStop[], today: string) => ({
  totalPaths: Math.max(0, stops.length - 1),
  citiesVisited: new Set(stops.flatMap(({ events }) => events.city?.trim() || [])).size,
  eventsAttended: new Set(stops.map(({ event_id }) => event_id)).size,
  intersections: layoutFootprint(stopsOfComingWeek(stops, today), STATS_CANVAS).crossings.length,
});
