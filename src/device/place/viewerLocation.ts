import { useSyncExternalStore } from 'react';
import { GeoUtils, type LatLon, LOCATION_KEY, latLonOf } from '../../core/geo';
import { createSignal } from '../../core/signal';
import { storage } from '../../core/store/storage';
import { createSessionGuard, onSignOut } from '../../core/store/userSession';
import { DAY_MS } from '../../core/time/time';

/** Maximum age at which the device's last position still counts as the viewer's location. */
const DEVICE_POSITION_TTL_MS = 7 * DAY_MS;
/** Moves below this distance don't reload the lists. */
const MIN_MOVE_KM = 20;

interface SavedLocation extends LatLon {
  /** Time of the device's position. Missing if the location comes from the profile. */
  at?: number;
  /** The city in the viewer's profile when the location was saved. */
  city?: string;
}

let savedLocation: SavedLocation | null = null;
let roughLocation: LatLon | null = null;
const changes = createSignal();

function applyLocation(next: SavedLocation | null) {
  savedLocation = next;
  const movedKm =
    next && roughLocation
      ? GeoUtils.getDistance(next.lat, next.lon, roughLocation.lat, roughLocation.lon)
      : MIN_MOVE_KM;
  if (next === roughLocation || movedKm < MIN_MOVE_KM) return;
  roughLocation = next && { lat: next.lat, lon: next.lon };
  changes.emit();
}

function saveLocation(next: SavedLocation | null) {
  applyLocation(next);
  void (next ? storage.setJson(LOCATION_KEY, { ...next, ...roughLocation }) : storage.remove(LOCATION_KEY));
}
onSignOut(() => saveLocation(null));

/** Rounds to about 10 km: enough for sorting lists, and no exact position is stored. */
const roundPosition = ({ lat, lon }: LatLon) => ({
  lat: Math.round(lat * 10) / 10,
  lon: Math.round(lon * 10) / 10,
});

const loadedFromStorage = storage.getJson<SavedLocation>(LOCATION_KEY).then((saved) => {
  if (!savedLocation && latLonOf(saved)) applyLocation(saved);
});

interface ProfileLocation {
  city?: string | null;
  lat?: number | null;
  lon?: number | null;
}

/**
 * The viewer's approximate location, which lists use for sorting. It is saved, because the first request of
 * the next start needs it.
 */
export const viewerLocation = {
  now: () => roughLocation,
  /** Waits until the saved location has been loaded, then returns the current one. */
  whenLoaded: () => loadedFromStorage.then(() => roughLocation),
  /** Records the device's current position. */
  setDevicePosition: (spot: LatLon) =>
    saveLocation({ ...roundPosition(spot), at: Date.now(), city: savedLocation?.city }),
  /**
   * Uses the profile's location if the device has no recent position, or if the user has entered another
   * city.
   */
  async setProfileLocation(home: ProfileLocation) {
    const isSame = createSessionGuard();
    await loadedFromStorage;
    const city = home.city?.trim() || undefined;
    const isDeviceRecent = !!savedLocation?.at && Date.now() - savedLocation.at < DEVICE_POSITION_TTL_MS;
    if (savedLocation && isDeviceRecent && !(city && savedLocation.city))
      return saveLocation({ ...savedLocation, city: city ?? savedLocation.city });
    if (city && savedLocation?.city === city && (isDeviceRecent || !savedLocation.at)) return;
    const cityLocation = city && (await (await import('./findCity')).locateCity(city));
    // The new city wasn't found, so keep the device's position.
    if (isDeviceRecent && !cityLocation) return;
    const spot = cityLocation || latLonOf(home);
    if (isSame() && (spot || savedLocation?.city)) saveLocation(spot && { ...roundPosition(spot), city });
  },
};

export const useViewerLocation = () =>
  useSyncExternalStore(changes.watch, viewerLocation.now, viewerLocation.now);
