import { groupThousands, withKmUnit } from './text/numbers';

const EARTH_KM = 6371;
const toRadians = (degrees: number) => (degrees * Math.PI) / 180;

/** A position in decimal degrees. */
export interface LatLon {
  lat: number;
  lon: number;
}

/** A position as a device finds it: whoever shares only roughly where they are can be kilometres away. */
export interface DeviceLocation extends LatLon {
  offKm?: number;
}

/** The part of the world that a map shows. */
export interface MapBounds {
  south: number;
  west: number;
  north: number;
  east: number;
}

interface UncheckedLatLon {
  lat?: unknown;
  lon?: unknown;
}

const toDegrees = (value: unknown) =>
  value === null || value === undefined || value === '' ? Number.NaN : Number(value);

/** Where something is; null when that is nowhere on earth, or 0, 0, which stands for "unknown". */
export function latLonOf(thing: UncheckedLatLon | null | undefined): LatLon | null {
  const lat = toDegrees(thing?.lat);
  const lon = toDegrees(thing?.lon);
  return Math.abs(lat) <= 90 && Math.abs(lon) <= 180 && (lat || lon) ? { lat, lon } : null;
}

/** A box around South Africa. */
const COUNTRY_BOUNDS: MapBounds = { south: -35, west: 16.3, north: -22, east: 33 };

/** The position, unless it is outside South Africa: "The Yard" is in London too. */
export function latLonInCountry(thing: UncheckedLatLon | null | undefined): LatLon | null {
  const spot = latLonOf(thing);
  const isInside =
    !!spot &&
    spot.lat >= COUNTRY_BOUNDS.south &&
    spot.lat <= COUNTRY_BOUNDS.north &&
    spot.lon >= COUNTRY_BOUNDS.west &&
    spot.lon <= COUNTRY_BOUNDS.east;
  return isInside ? spot : null;
}

export const GeoUtils = {
  /** The great-circle distance in kilometres between two positions in degrees. */
  getDistance(lat1: number, lon1: number, lat2: number, lon2: number): number {
    const a =
      Math.sin(toRadians(lat2 - lat1) / 2) ** 2 +
      Math.cos(toRadians(lat1)) * Math.cos(toRadians(lat2)) * Math.sin(toRadians(lon2 - lon1) / 2) ** 2;
    return EARTH_KM * 2 * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a));
  },
};

/** "1.8 km", "15 km": how the app writes every distance. */
export const formatKm = (km: number) =>
  withKmUnit(km < 10 ? Number(km.toFixed(1)) : groupThousands(Math.round(km)));

/** So near, whoever is looked for is in sight. */
const MIN_SHOWN_ERROR_KM = 0.1;

/** "give or take 0.4 km", for whoever goes there; empty where that makes no difference. */
export const accuracyText = ({ offKm = 0 }: Partial<DeviceLocation>) =>
  offKm < MIN_SHOWN_ERROR_KM ? '' : `give or take ${formatKm(offKm)}`;

/** Under this name a device keeps roughly where its owner is; the page looks there too, before the app runs. */
export const LOCATION_KEY = '@zuzez_place';

/** As far as people go for an event. */
const MAX_EVENT_DISTANCE_KM = 100;
/** As far as they drive for an evening. */
export const MAX_EVENING_DISTANCE_KM = 60;

/** Whether something lies around a place; what has no position lies around none. */
export function isWithinKm(center: LatLon, thing: UncheckedLatLon, km = MAX_EVENT_DISTANCE_KM) {
  const spot = latLonOf(thing);
  return !!spot && GeoUtils.getDistance(center.lat, center.lon, spot.lat, spot.lon) <= km;
}

/** The smallest window that holds all of these; null for none. */
export function boundsOf(spots: LatLon[]): MapBounds | null {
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
const MIN_SPAN_DEGREES = 0.01;

/** Stretches coordinates onto a canvas, `edge` away from its sides: north is up, east is right. */
export const createProjection =
  ({ south, west, north, east }: MapBounds, width: number, height: number, edge: number) =>
  (lat: number, lon: number) => ({
    x: edge + ((lon - west) / (east - west || MIN_SPAN_DEGREES)) * (width - 2 * edge),
    y: edge + ((north - lat) / (north - south || MIN_SPAN_DEGREES)) * (height - 2 * edge),
  });
