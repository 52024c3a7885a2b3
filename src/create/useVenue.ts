import { useEffect, useEffectEvent, useState } from 'react';
import { type LocationFix, LocationService } from '../device/locationService';
import type { Problem } from './checks';
import type { PostForm } from './form';
import { canLocate, locateVenue, venueText } from './venue';

const TYPING_MS = 1500;

type Venue = Pick<PostForm, 'address' | 'city' | 'lat' | 'lon'>;

interface Tools {
  set: (changes: Partial<Pick<PostForm, 'lat' | 'lon' | 'locatedFor'>>) => void;
  fail: (problem: Problem) => void;
  onFound: (found: { for: string; fix: LocationFix }) => void;
}

/** Finds the venue on the map once its name or address stands still, or where the user is standing. */
export function useVenue(form: Venue, { set, fail, onFound }: Tools) {
  const [geocoding, setGeocoding] = useState(false);
  const wanted = form.lat === null && form.address.trim() && canLocate(form) ? venueText(form) : '';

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
        if (fix) set({ ...fix, locatedFor: null });
        else fail({ errorText: 'Location permission is required to pin the Spot.' });
      } catch {
        fail({ errorText: 'Could not get precise location fix.' });
      }
      setGeocoding(false);
    },
  };
}
