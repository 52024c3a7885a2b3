import { GeoUtils, type Spot } from '../../../core/geo';

const KM_A_DEGREE = GeoUtils.getDistance(0, 0, 1, 0);
const CORNERS = 96;

export type Position = [lon: number, lat: number];

/** A circle on the ground, as a closed line. */
export function circle({ lat, lon }: Spot, km: number): Position[] {
  const high = km / KM_A_DEGREE;
  const wide = high / Math.max(0.01, Math.cos((lat * Math.PI) / 180));
  return Array.from({ length: CORNERS + 1 }, (_, at) => {
    const turn = (at / CORNERS) * 2 * Math.PI;
    return [lon + wide * Math.sin(turn), lat + high * Math.cos(turn)];
  });
}

export const lines = (all: Position[][]) => ({
  type: 'Feature' as const,
  properties: {},
  geometry: { type: 'MultiLineString' as const, coordinates: all },
});

const WORLD: Position[] = [
  [-180, -85],
  [180, -85],
  [180, 85],
  [-180, 85],
  [-180, -85],
];

/** All but what lies within the circle. */
export const outside = (spot: Spot, km: number) => ({
  type: 'Feature' as const,
  properties: {},
  geometry: { type: 'Polygon' as const, coordinates: [WORLD, circle(spot, km)] },
});

/** All but these areas, and the lakes in them. */
export const around = (areas: Position[][][]) => ({
  type: 'Feature' as const,
  properties: {},
  geometry: {
    type: 'MultiPolygon' as const,
    coordinates: [
      [WORLD, ...areas.map(([shore]) => shore)],
      ...areas.flatMap(([, ...lakes]) => lakes.map((lake) => [lake])),
    ],
  },
});

export const named = (name: string, [lon, lat]: Position) => ({
  type: 'Feature' as const,
  properties: { name },
  geometry: { type: 'Point' as const, coordinates: [lon, lat] },
});
