import { useSyncExternalStore } from 'react';
import { formatKm, GeoUtils, type LatLon } from '../../core/geo';
import { createSignal } from '../../core/signal';

let here: LatLon | null = null;
const changes = createSignal();
const now = () => here;

/**
 * Last known position of this device, for showing distances. Reading it never triggers a permission prompt.
 */
export const lastPosition = {
  get: now,
  set(spot: LatLon) {
    here = spot;
    changes.emit();
  },
};

/** Returns "450 m", "3.2 km" or "15 km"; empty if a position is unknown. */
export function distanceText(from: LatLon | null, to: { lat?: number | null; lon?: number | null }) {
  if (!from || typeof to.lat !== 'number' || typeof to.lon !== 'number') return '';
  const km = GeoUtils.getDistance(from.lat, from.lon, to.lat, to.lon);
  if (km < 0.95) return `${Math.max(50, Math.round(km * 20) * 50)} m`;
  return formatKm(km);
}

export const useLastPosition = () => useSyncExternalStore(changes.watch, now, now);

/** Returns the distance from the last known position as text; empty until it is known. */
export const useDistanceText = (to: Parameters<typeof distanceText>[1]) =>
  distanceText(useLastPosition(), to);
