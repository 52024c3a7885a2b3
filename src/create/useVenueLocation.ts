import { useEffect, useEffectEvent, useState } from 'react';
import { type LocationFix, LocationService } from '../device/place/locationService';
import { canGeocodeVenue, locateVenue, venueQuery } from './geocodeVenue';
import type { PostForm } from './postForm';
import type { FormProblem } from './postProblems';

const GEOCODING_DELAY_MS = 1500;
/** Guests navigate to this pin, so reject less accurate positions. */
const MAX_PIN_INACCURACY_KM = 0.5;

type VenueValues = Pick<PostForm, 'address' | 'city' | 'lat' | 'lon'>;

interface VenueLocationOptions {
  set: (changes: Partial<Pick<PostForm, 'lat' | 'lon' | 'locatedFor'>>) => void;
  fail: (problem: FormProblem) => void;
  onFound: (location: { for: string; fix: LocationFix }) => void;
}

/** Geocodes the venue once typing pauses, or pins the user's current position. */
export function useVenueLocation(form: VenueValues, { set, fail, onFound }: VenueLocationOptions) {
  const [geocoding, setGeocoding] = useState(false);
  const query = form.lat === null && canGeocodeVenue(form) ? venueQuery(form) : '';

  const locateAddress = useEffectEvent(async (isCurrent: () => boolean) => {
    setGeocoding(true);
    const fix = await locateVenue(form);
    if (!isCurrent()) return;
    setGeocoding(false);
    if (fix) onFound({ for: query, fix });
  });
  useEffect(() => {
    if (!query) return;
    let isCurrent = true;
    const timer = setTimeout(() => void locateAddress(() => isCurrent), GEOCODING_DELAY_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
      setGeocoding(false);
    };
  }, [query]);

  return {
    geocoding,
    async pinLocation() {
      setGeocoding(true);
      try {
        const fix = await LocationService.readExact();
        if (!fix) fail({ errorText: 'Location permission is required to pin the Spot.' });
        else if ((fix.offKm ?? 0) > MAX_PIN_INACCURACY_KM)
          fail({ errorText: 'Could not get precise location fix.' });
        else set({ lat: fix.lat, lon: fix.lon, locatedFor: null });
      } catch {
        fail({ errorText: 'Could not get precise location fix.' });
      }
      setGeocoding(false);
    },
  };
}
