import { useEffect, useState } from 'react';
import type { Spot } from '../../core/geo';
import { LocationService } from '../../device/place/locationService';
import { useViewerPlace } from '../../device/place/viewerPlace';

/** Distances are told by fields as large as this: a step within one changes nothing. */
const FIELD = 0.05;
const middle = (degrees: number) => Math.round(degrees / FIELD) * FIELD;

/** Where the viewer is, as far as distances need it: exactly if that may be read, else roughly. Nobody is asked for it here. */
export function useMarketSpot() {
  const rough = useViewerPlace();
  const [fix, setFix] = useState<Spot | null>(LocationService.getCached);
  useEffect(() => {
    let isGone = false;
    void (async () => {
      if (LocationService.getCached() || !(await LocationService.isAllowed())) return;
      const found = await LocationService.requestAndGet();
      if (found && !isGone) setFix(found);
    })();
    return () => {
      isGone = true;
    };
  }, []);
  const spot = fix ?? rough;
  return {
    spot: spot && { lat: middle(spot.lat), lon: middle(spot.lon) },
    /** Asks for it, if need be. */
    find: async () => setFix(await LocationService.requestAndGet()),
  };
}
