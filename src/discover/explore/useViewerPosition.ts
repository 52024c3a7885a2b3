import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { GeoUtils, type LatLon, latLonOf } from '../../core/geo';
import { LocationService } from '../../device/place/locationService';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';

/** Smaller movements don't change what is nearby. */
const MIN_MOVE_KM = 0.3;

const hasMoved = (from: LatLon | null, to: LatLon) =>
  !from || GeoUtils.getDistance(from.lat, from.lon, to.lat, to.lon) > MIN_MOVE_KM;

/**
 * Returns the viewer's position, or null if unknown. Requests the permission only when the screen is visible,
 * and never after a refusal.
 */
export function useViewerPosition(isInFront: boolean, refreshKey: number): LatLon | null {
  const { user, profile } = useAuth();
  const { applyLocationPrivacy, loading } = useIdentity();
  const [position, setPosition] = useState(LocationService.getCached);
  const saved = useRef<LatLon | null>(null);

  const updatePosition = useEffectEvent(async () => {
    const position = (await LocationService.hasRefused()) ? null : await LocationService.requestAndGet();
    if (position) setPosition((now) => (hasMoved(now, position) ? position : now));
  });
  useEffect(() => {
    if (isInFront) void updatePosition();
  }, [isInFront, refreshKey]);

  // Saves the position for other users, as far as the viewer's privacy mode allows.
  const userId = user?.id;
  const save = useEffectEvent((newPosition: LatLon) => {
    const open = applyLocationPrivacy(newPosition.lat, newPosition.lon);
    if (!open || !hasMoved(saved.current, open)) return;
    saved.current = open;
    void LocationService.saveToProfile(userId, open.lat, open.lon);
  });
  useEffect(() => {
    if (position && userId && !loading) save(position);
  }, [position, userId, loading]);

  return position ?? latLonOf(profile);
}
