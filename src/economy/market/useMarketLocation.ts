import { useEffect, useState } from 'react';
import type { LatLon } from '../../core/geo';
import { useBusy } from '../../core/hooks/useBusy';
import { showToast } from '../../core/toast';
import { LocationService } from '../../device/place/locationService';
import { useViewerLocation } from '../../device/place/viewerLocation';

/** Grid size for distances; moving within a cell doesn't refetch the list. */
const GRID_DEGREES = 0.05;
const snapToGrid = (degrees: number) => Math.round(degrees / GRID_DEGREES) * GRID_DEGREES;

/**
 * Returns the user's location for distances: the exact one if permission is granted, else an approximate one.
 * Only `find` prompts for permission.
 */
export function useMarketLocation() {
  const approximate = useViewerLocation();
  const [exact, setExact] = useState<LatLon | null>(LocationService.getCached);
  const [isFinding, startFinding, endFinding] = useBusy();
  useEffect(() => {
    let isDiscarded = false;
    void (async () => {
      if (LocationService.getCached() || !(await LocationService.isAllowed())) return;
      const position = await LocationService.requestAndGet();
      if (position && !isDiscarded) setExact(position);
    })();
    return () => {
      isDiscarded = true;
    };
  }, []);
  const spot = exact ?? approximate;
  return {
    spot: spot && { lat: snapToGrid(spot.lat), lon: snapToGrid(spot.lon) },
    isFinding,
    /** Reads the position; prompts for permission if it is still undecided. */
    async find() {
      if (!startFinding()) return;
      const position = await LocationService.requestAndGet();
      const isAllowed = !!position || (await LocationService.isAllowed());
      endFinding();
      if (position) setExact(position);
      else if (isAllowed) showToast('Your location could not be found. Please try again.', 'error');
      else showToast('Location permission required', 'warning');
    },
  };
}
