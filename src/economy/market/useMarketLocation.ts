import { useEffect, useState } from 'react';
import type { LatLon } from '../../core/geo';
import { useBusy } from '../../core/hooks/useBusy';
import { showToast } from '../../core/toast';
import { LocationService } from '../../device/place/locationService';
import { useViewerLocation } from '../../device/place/viewerLocation';

/** Distances are told by fields as large as this: a step within one changes nothing. */
const GRID_DEGREES = 0.05;
const snapToGrid = (degrees: number) => Math.round(degrees / GRID_DEGREES) * GRID_DEGREES;

/** Where the viewer is, as far as distances need it: exactly if that may be read, else roughly. Nobody is asked for it here. */
export function useMarketLocation() {
  const approximate = useViewerLocation();
  const [exact, setExact] = useState<LatLon | null>(LocationService.getCached);
  const [isFinding, startFinding, endFinding] = useBusy();
  useEffect(() => {
    let isGone = false;
    void (async () => {
      if (LocationService.getCached() || !(await LocationService.isAllowed())) return;
      const position = await LocationService.requestAndGet();
      if (position && !isGone) setExact(position);
    })();
    return () => {
      isGone = true;
    };
  }, []);
  const spot = exact ?? approximate;
  return {
    spot: spot && { lat: snapToGrid(spot.lat), lon: snapToGrid(spot.lon) },
    isFinding,
    /** Reads the position, after the system's permission question if it is still open. */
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
