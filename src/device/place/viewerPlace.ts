import { useSyncExternalStore } from 'react';
import { GeoUtils, PLACE_KEY, type Spot, spotOf } from '../../core/geo';
import { createSignal } from '../../core/signal';
import { forgetWithPerson, samePerson } from '../../core/store/personal';
import { storage } from '../../core/store/storage';
import { DAY } from '../../core/time/time';

/** So long somebody is taken to be where their device was last. */
const STAYS_MS = 7 * DAY;
/** So little further on, the same lies around. */
const MOVED_KM = 20;

interface Kept extends Spot {
  /** When this device was there, */
  at?: number;
  /** and the city that the viewer's profile named then. */
  city?: string;
}

let kept: Kept | null = null;
let place: Spot | null = null;
const changes = createSignal();

function learn(next: Kept | null) {
  kept = next;
  const moved = next && place ? GeoUtils.getDistance(next.lat, next.lon, place.lat, place.lon) : MOVED_KM;
  if (next === place || moved < MOVED_KM) return;
  place = next && { lat: next.lat, lon: next.lon };
  changes.tell();
}

function keep(next: Kept | null) {
  learn(next);
  void (next ? storage.setJson(PLACE_KEY, { ...next, ...place }) : storage.remove(PLACE_KEY));
}
forgetWithPerson(() => keep(null));

/** To some 10 km: enough to say what is near, and no more of it is kept. */
const roughly = ({ lat, lon }: Spot) => ({ lat: Math.round(lat * 10) / 10, lon: Math.round(lon * 10) / 10 });

const looked = storage.getJson<Kept>(PLACE_KEY).then((stored) => {
  if (!kept && spotOf(stored)) learn(stored);
});

interface Home {
  city?: string | null;
  lat?: number | null;
  lon?: number | null;
}

/**
 * Roughly where the viewer is: lists begin with what lies around it. It is kept, because the next visit asks for its
 * first events before anybody knows more.
 */
export const viewerPlace = {
  now: () => place,
  /** The same, once this device's storage was read. */
  known: () => looked.then(() => place),
  /** This device is here. */
  isAt: (spot: Spot) => keep({ ...roughly(spot), at: Date.now(), city: kept?.city }),
  /** What the viewer's profile says counts while their device says nothing, and once it names another city. */
  async livesIn(home: Home) {
    const isSame = samePerson();
    await looked;
    const city = home.city?.trim() || undefined;
    const isHere = !!kept?.at && Date.now() - kept.at < STAYS_MS;
    if (kept && isHere && !(city && kept.city)) return keep({ ...kept, city: city ?? kept.city });
    if (city && kept?.city === city && (isHere || !kept.at)) return;
    const found = city && (await (await import('./findCity')).findCity(city));
    // Nobody knows where that is: they are still where their device was.
    if (isHere && !found) return;
    const spot = found || spotOf(home);
    if (isSame() && (spot || kept?.city)) keep(spot && { ...roughly(spot), city });
  },
};

export const useViewerPlace = () => useSyncExternalStore(changes.watch, viewerPlace.now, viewerPlace.now);
