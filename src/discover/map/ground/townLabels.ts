import { TOWNS } from '../../../core/towns';

/** Minimum zoom for town labels, by size of the town. */
const MIN_ZOOM_BY_SIZE = [3, 6, 10];

/** Town labels of the offline map. */
export const townLabels = TOWNS.map(({ name, size, lat, lon }) => ({
  type: 'Feature' as const,
  properties: { name, size, from: MIN_ZOOM_BY_SIZE[size] },
  geometry: { type: 'Point' as const, coordinates: [lon, lat] },
}));
