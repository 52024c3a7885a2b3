import { useSyncExternalStore } from 'react';
import { GeoUtils, type LatLon, LOCATION_KEY, latLonOf } from '../../core/geo';
import { createSignal } from '../../core/signal';
import { storage } from '../../core/store/storage';
import { createSessionGuard, onSignOut } from '../../core/store/userSession';
import { DAY_MS } from '../../core/time/time';

/** So long somebody is taken to be where their device was last. */
const DEVICE_POSITION_TTL_MS = 7 * DAY_MS;
/** So little further on, the same lies around. */
const MIN_MOVE_KM = 20;

interface SavedLocation extends LatLon {
  /** When this device was there, */
  at?: number;
  /** and the city that the viewer's profile named then. */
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

/** To some 10 km: enough to say what is near, and no more of it is kept. */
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
 * Roughly where the viewer is: lists begin with what lies around it. It is kept, because the next visit asks for its
 * first events before anybody knows more.
 */
export const viewerLocation = {
  now: () => roughLocation,
  /** The same, once this device's storage was read. */
  known: () => loadedFromStorage.then(() => roughLocation),
  /** This device is here. */
  isAt: (spot: LatLon) => saveLocation({ ...roundPosition(spot), at: Date.now(), city: savedLocation?.city }),
  /** What the viewer's profile says counts while their device says nothing, and once it names another city. */
  async livesIn(home: ProfileLocation) {
    const isSame = createSessionGuard();
    await loadedFromStorage;
    const city = home.city?.trim() || undefined;
    const isDeviceRecent = !!savedLocation?.at && Date.now() - savedLocation.at < DEVICE_POSITION_TTL_MS;
    if (savedLocation && isDeviceRecent && !(city && savedLocation.city))
      return saveLocation({ ...savedLocation, city: city ?? savedLocation.city });
    if (city && savedLocation?.city === city && (isDeviceRecent || !savedLocation.at)) return;
    const cityLocation = city && (await (await import('./findCity')).locateCity(city));
    // Nobody knows where that is: they are still where their device was.
    if (isDeviceRecent && !cityLocation) return;
    const spot = cityLocation || latLonOf(home);
    if (isSame() && (spot || savedLocation?.city)) saveLocation(spot && { ...roundPosition(spot), city });
  },
};

export const useViewerLocation = () =>
  useSyncExternalStore(changes.watch, viewerLocation.now, viewerLocation.now);
