import { useEffect, useEffectEvent, useState } from 'react';
import { type LocationFix, LocationService } from '../device/place/locationService';
import type { Problem } from './checks';
import type { PostForm } from './form';
import { canLocate, locateVenue, venueText } from './venue';

const TYPING_MS = 1500;
/** Guests are led to the pin: a phone that says only roughly where it is sets none. */
const PINNED_KM = 0.5;

type Venue = Pick<PostForm, 'address' | 'city' | 'lat' | 'lon'>;

interface Tools {
  set: (changes: Partial<Pick<PostForm, 'lat' | 'lon' | 'locatedFor'>>) => void;
  fail: (problem: Problem) => void;
  onFound: (found: { for: string; fix: LocationFix }) => void;
}

/** Finds the venue on the map once its name or address stands still, or where the user is standing. */
export function useVenue(form: Venue, { set, fail, onFound }: Tools) {
  const [geocoding, setGeocoding] = useState(false);
  const wanted = form.lat === null && canLocate(form) ? venueText(form) : '';

  const locate = useEffectEvent(async (isWanted: () => boolean) => {
    setGeocoding(true);
    const fix = await locateVenue(form);
    if (!isWanted()) return;
    setGeocoding(false);
    if (fix) onFound({ for: wanted, fix });
  });
  useEffect(() => {
    if (!wanted) return;
    let isWanted = true;
    const timer = setTimeout(() => void locate(() => isWanted), TYPING_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
      setGeocoding(false);
    };
  }, [wanted]);

  return {
    geocoding,
    async pinLocation() {
      setGeocoding(true);
      try {
        const fix = await LocationService.readExact();
        if (!fix) fail({ errorText: 'Location permission is required to pin the Spot.' });
        else if ((fix.offKm ?? 0) > PINNED_KM) fail({ errorText: 'Could not get precise location fix.' });
        else set({ lat: fix.lat, lon: fix.lon, locatedFor: null });
      } catch {
        fail({ errorText: 'Could not get precise location fix.' });
      }
      setGeocoding(false);
    },
  };
}
