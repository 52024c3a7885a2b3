import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { GeoUtils, type Spot, spotOf } from '../../core/geo';
import { LocationService } from '../../device/place/locationService';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';

/** So little further on, nothing is nearer or further. */
const MOVED_KM = 0.3;

const isFar = (from: Spot | null, to: Spot) =>
  !from || GeoUtils.getDistance(from.lat, from.lon, to.lat, to.lon) > MOVED_KM;

/**
 * Where the viewer is; null while nobody knows. The question for it waits until the screen is looked at, and whoever has said no
 * is left alone.
 */
export function usePlace(isInFront: boolean, turn: number): Spot | null {
  const { user, profile } = useAuth();
  const { applyLocationPrivacy, loading } = useIdentity();
  const [fix, setFix] = useState(LocationService.getCached);
  const saved = useRef<Spot | null>(null);

  const look = useEffectEvent(async () => {
    const found = (await LocationService.hasSaidNo()) ? null : await LocationService.requestAndGet();
    if (found) setFix((now) => (isFar(now, found) ? found : now));
  });
  useEffect(() => {
    if (isInFront) void look();
  }, [isInFront, turn]);

  // Others may know it as far as the viewer's mode lets them.
  const userId = user?.id;
  const save = useEffectEvent((place: Spot) => {
    const open = applyLocationPrivacy(place.lat, place.lon);
    if (!open || !isFar(saved.current, open)) return;
    saved.current = open;
    void LocationService.saveToProfile(userId, open.lat, open.lon);
  });
  useEffect(() => {
    if (fix && userId && !loading) save(fix);
  }, [fix, userId, loading]);

  return fix ?? spotOf(profile);
}
