import { TOWNS } from '../../../core/towns';

/** From which zoom places of each size are named. */
const FROM_ZOOM = [3, 6, 10];

/** Names for the map that draws itself. */
export const towns = TOWNS.map(({ name, size, lat, lon }) => ({
  type: 'Feature' as const,
  properties: { name, size, from: FROM_ZOOM[size] },
  geometry: { type: 'Point' as const, coordinates: [lon, lat] },
}));
