import { GeoUtils, type LatLon } from '../../../core/geo';

const KM_PER_DEGREE = GeoUtils.getDistance(0, 0, 1, 0);
const CIRCLE_CORNERS = 96;

export type LonLat = [lon: number, lat: number];

/** Returns a circle on the ground as a closed line. */
export function circleOutline({ lat, lon }: LatLon, km: number): LonLat[] {
  const latitudeRadius = km / KM_PER_DEGREE;
  const longitudeRadius = latitudeRadius / Math.max(0.01, Math.cos((lat * Math.PI) / 180));
  return Array.from({ length: CIRCLE_CORNERS + 1 }, (_, index) => {
    const angle = (index / CIRCLE_CORNERS) * 2 * Math.PI;
    return [lon + longitudeRadius * Math.sin(angle), lat + latitudeRadius * Math.cos(angle)];
  });
}

export const lines = (all: LonLat[][]) => ({
  type: 'Feature' as const,
  properties: {},
  geometry: { type: 'MultiLineString' as const, coordinates: all },
});

const WORLD_OUTLINE: LonLat[] = [
  [-180, -85],
  [180, -85],
  [180, 85],
  [-180, 85],
  [-180, -85],
];

/** Returns the area outside the circle. */
export const areaOutsideCircle = (spot: LatLon, km: number) => ({
  type: 'Feature' as const,
  properties: {},
  geometry: { type: 'Polygon' as const, coordinates: [WORLD_OUTLINE, circleOutline(spot, km)] },
});

/** Returns the area outside these shapes, including the lakes in them. */
export const areaOutsideShapes = (areas: LonLat[][][]) => ({
  type: 'Feature' as const,
  properties: {},
  geometry: {
    type: 'MultiPolygon' as const,
    coordinates: [
      [WORLD_OUTLINE, ...areas.map(([outline]) => outline)],
      ...areas.flatMap(([, ...lakes]) => lakes.map((lake) => [lake])),
    ],
  },
});

export const labelledPoint = (name: string, [lon, lat]: LonLat) => ({
  type: 'Feature' as const,
  properties: { name },
  geometry: { type: 'Point' as const, coordinates: [lon, lat] },
});
