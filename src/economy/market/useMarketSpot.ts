import { useEffect, useState } from 'react';
import type { Spot } from '../../core/geo';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import { LocationService } from '../../device/place/locationService';
import { useViewerPlace } from '../../device/place/viewerPlace';

/** Distances are told by fields as large as this: a step within one changes nothing. */
const FIELD = 0.05;
const middle = (degrees: number) => Math.round(degrees / FIELD) * FIELD;

/** Where the viewer is, as far as distances need it: exactly if that may be read, else roughly. Nobody is asked for it here. */
export function useMarketSpot() {
  const rough = useViewerPlace();
  const [fix, setFix] = useState<Spot | null>(LocationService.getCached);
  const [isFinding, startFinding, endFinding] = useBusy();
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
    isFinding,
    /** Reads the position, after the system's permission question if it is still open. */
    async find() {
      if (!startFinding()) return;
      const found = await LocationService.requestAndGet();
      const isAllowed = !!found || (await LocationService.isAllowed());
      endFinding();
      if (found) setFix(found);
      else if (isAllowed) tell('Your location could not be found. Please try again.', 'error');
      else tell('Location permission required', 'warning');
    },
  };
}
