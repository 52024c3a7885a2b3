const EARTH_KM = 6371;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** A position in decimal degrees. */
export interface Spot {
  lat: number;
  lon: number;
}

/** The part of the world that a map shows. */
export interface MapWindow {
  south: number;
  west: number;
  north: number;
  east: number;
}

interface Placed {
  lat?: unknown;
  lon?: unknown;
}

const degrees = (value: unknown) =>
  value === null || value === undefined || value === '' ? Number.NaN : Number(value);

/** Where something is; null when that is nowhere on earth, or 0, 0, which stands for "unknown". */
export function spotOf(thing: Placed | null | undefined): Spot | null {
  const lat = degrees(thing?.lat);
  const lon = degrees(thing?.lon);
  return Math.abs(lat) <= 90 && Math.abs(lon) <= 180 && (lat || lon) ? { lat, lon } : null;
}

export const GeoUtils = {
  /** The great-circle distance in kilometres between two positions in degrees. */
  getDistance(lat1: number, lon1: number, lat2: number, lon2: number): number {
    const a =
      Math.sin(radians(lat2 - lat1) / 2) ** 2 +
      Math.cos(radians(lat1)) * Math.cos(radians(lat2)) * Math.sin(radians(lon2 - lon1) / 2) ** 2;
    return EARTH_KM * 2 * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a));
  },
};

/** The smallest window that holds all of these; null for none. */
export function windowOf(spots: Spot[]): MapWindow | null {
  if (!spots.length) return null;
  const lats = spots.map(({ lat }) => lat);
  const lons = spots.map(({ lon }) => lon);
  return {
    south: Math.min(...lats),
    west: Math.min(...lons),
    north: Math.max(...lats),
    east: Math.max(...lons),
  };
}

/** One place alone has no spread. */
const LEAST_SPAN = 0.01;

/** Stretches coordinates onto a canvas, `edge` away from its sides: north is up, east is right. */
export const projector =
  ({ south, west, north, east }: MapWindow, width: number, height: number, edge: number) =>
  (lat: number, lon: number) => ({
    x: edge + ((lon - west) / (east - west || LEAST_SPAN)) * (width - 2 * edge),
    y: edge + ((north - lat) / (north - south || LEAST_SPAN)) * (height - 2 * edge),
  });
