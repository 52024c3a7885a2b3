import { TOWNS } from '../../../core/towns';

/** From which zoom places of each size are named. */
const MIN_ZOOM_BY_SIZE = [3, 6, 10];

/** Names for the map that draws itself. */
export const townLabels = TOWNS.map(({ name, size, lat, lon }) => ({
  type: 'Feature' as const,
  properties: { name, size, from: MIN_ZOOM_BY_SIZE[size] },
  geometry: { type: 'Point' as const, coordinates: [lon, lat] },
}));
