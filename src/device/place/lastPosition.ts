import { useSyncExternalStore } from 'react';
import { formatKm, GeoUtils, type LatLon } from '../../core/geo';
import { createSignal } from '../../core/signal';

let here: LatLon | null = null;
const changes = createSignal();
const now = () => here;

/** Where this device was last, for whatever shows how far something is. Nobody is asked for it here. */
export const lastPosition = {
  get: now,
  set(spot: LatLon) {
    here = spot;
    changes.emit();
  },
};

/** "450 m", "3.2 km", "15 km"; empty while one of the two is unknown. */
export function distanceText(from: LatLon | null, to: { lat?: number | null; lon?: number | null }) {
  if (!from || typeof to.lat !== 'number' || typeof to.lon !== 'number') return '';
  const km = GeoUtils.getDistance(from.lat, from.lon, to.lat, to.lon);
  if (km < 0.95) return `${Math.max(50, Math.round(km * 20) * 50)} m`;
  return formatKm(km);
}

/** Where this device is, as far as that is known. */
export const useLastPosition = () => useSyncExternalStore(changes.watch, now, now);

/** How far it is from here, as soon as that is known. */
export const useDistance = (to: Parameters<typeof distanceText>[1]) => distanceText(useLastPosition(), to);
