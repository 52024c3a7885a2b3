import { groupThousands, withKmUnit } from './text/numbers';

const EARTH_KM = 6371;
const toRadians = (degrees: number) => (degrees * Math.PI) / 180;

/** A position in decimal degrees. */
export interface LatLon {
  lat: number;
  lon: number;
}

/**
 * A measured position. `offKm` is the possible error: several kilometres, if the user shares only an
 * approximate location.
 */
export interface DeviceLocation extends LatLon {
  offKm?: number;
}

/** A bounding box in decimal degrees. */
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

/** Returns the position, or null if it is invalid. 0, 0 means "unknown". */
export function latLonOf(location: UncheckedLatLon | null | undefined): LatLon | null {
  const lat = toDegrees(location?.lat);
  const lon = toDegrees(location?.lon);
  return Math.abs(lat) <= 90 && Math.abs(lon) <= 180 && (lat || lon) ? { lat, lon } : null;
}

/** Bounding box of South Africa. */
const COUNTRY_BOUNDS: MapBounds = { south: -35, west: 16.3, north: -22, east: 33 };

/**
 * Returns the position, or null if it is outside South Africa. Geocoders also find places of the same name
 * abroad.
 */
export function latLonInCountry(location: UncheckedLatLon | null | undefined): LatLon | null {
  const spot = latLonOf(location);
  const isInside =
    !!spot &&
    spot.lat >= COUNTRY_BOUNDS.south &&
    spot.lat <= COUNTRY_BOUNDS.north &&
    spot.lon >= COUNTRY_BOUNDS.west &&
    spot.lon <= COUNTRY_BOUNDS.east;
  return isInside ? spot : null;
}

export const GeoUtils = {
  /** Returns the great-circle distance in kilometres between two positions in degrees. */
  getDistance(lat1: number, lon1: number, lat2: number, lon2: number): number {
    const a =
      Math.sin(toRadians(lat2 - lat1) / 2) ** 2 +
      Math.cos(toRadians(lat1)) * Math.cos(toRadians(lat2)) * Math.sin(toRadians(lon2 - lon1) / 2) ** 2;
    return EARTH_KM * 2 * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a));
  },
};

/** Formats a distance: "1.8 km", "15 km". */
export const formatKm = (km: number) =>
  withKmUnit(km < 10 ? Number(km.toFixed(1)) : groupThousands(Math.round(km)));

/** Smaller errors don't matter, because the place is already in sight. */
const MIN_SHOWN_ERROR_KM = 0.1;

/** Returns "give or take 0.4 km", or an empty string if the error is small. */
export const accuracyText = ({ offKm = 0 }: Partial<DeviceLocation>) =>
  offKm < MIN_SHOWN_ERROR_KM ? '' : `give or take ${formatKm(offKm)}`;

/** Storage key of the approximate location. The page's inline script reads it too. */
export const LOCATION_KEY = '@zuzez_place';

const MAX_EVENT_DISTANCE_KM = 100;
export const MAX_TONIGHT_DISTANCE_KM = 60;

/** Returns whether `location` is within `km` of `center`; false if it has no valid coordinates. */
export function isWithinKm(center: LatLon, location: UncheckedLatLon, km = MAX_EVENT_DISTANCE_KM) {
  const spot = latLonOf(location);
  return !!spot && GeoUtils.getDistance(center.lat, center.lon, spot.lat, spot.lon) <= km;
}

/** Returns the smallest bounds that contain all positions; null for an empty list. */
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

/** Avoids a division by zero for a single position. */
const MIN_SPAN_DEGREES = 0.01;

/** Returns a function that converts coordinates to canvas pixels, with a `margin` on all sides. */
export const createProjection =
  ({ south, west, north, east }: MapBounds, width: number, height: number, margin: number) =>
  (lat: number, lon: number) => ({
    x: margin + ((lon - west) / (east - west || MIN_SPAN_DEGREES)) * (width - 2 * margin),
    y: margin + ((north - lat) / (north - south || MIN_SPAN_DEGREES)) * (height - 2 * margin),
  });
