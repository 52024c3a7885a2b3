import { grouped, inKm } from './text/grouped';

const EARTH_KM = 6371;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** A position in decimal degrees. */
export interface Spot {
  lat: number;
  lon: number;
}

/** A position as a device finds it: whoever shares only roughly where they are can be kilometres away. */
export interface FoundSpot extends Spot {
  offKm?: number;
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

/** A box around South Africa. */
const COUNTRY: MapWindow = { south: -35, west: 16.3, north: -22, east: 33 };

/** The position, unless it is outside South Africa: "The Yard" is in London too. */
export function spotInCountry(thing: Placed | null | undefined): Spot | null {
  const spot = spotOf(thing);
  const isInside =
    !!spot &&
    spot.lat >= COUNTRY.south &&
    spot.lat <= COUNTRY.north &&
    spot.lon >= COUNTRY.west &&
    spot.lon <= COUNTRY.east;
  return isInside ? spot : null;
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

/** "1.8 km", "15 km": how the app writes every distance. */
export const kmText = (km: number) => inKm(km < 10 ? Number(km.toFixed(1)) : grouped(Math.round(km)));

/** So near, whoever is looked for is in sight. */
const IN_SIGHT_KM = 0.1;

/** "give or take 0.4 km", for whoever goes there; empty where that makes no difference. */
export const doubtText = ({ offKm = 0 }: Partial<FoundSpot>) =>
  offKm < IN_SIGHT_KM ? '' : `give or take ${kmText(offKm)}`;

/** Under this name a device keeps roughly where its owner is; the page looks there too, before the app runs. */
export const PLACE_KEY = '@zuzez_place';

/** As far as people go for an event. */
const AROUND_KM = 100;
/** As far as they drive for an evening. */
export const EVENING_KM = 60;

/** Whether something lies around a place; what has no position lies around none. */
export function isAround(place: Spot, thing: Placed, km = AROUND_KM) {
  const spot = spotOf(thing);
  return !!spot && GeoUtils.getDistance(place.lat, place.lon, spot.lat, spot.lon) <= km;
}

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
