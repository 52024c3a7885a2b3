import { useState } from 'react';
import { cityOfLocation } from '../core/cityOfLocation';
import type { Update } from '../data/records';
import { useAuth } from '../shell/session/useAuth';

/** Saves the changes to the user's profile, with the city of a new location; skips the request without any. */
export function useSaveProfile() {
  const { profile, updateProfile } = useAuth();
  const [busy, setBusy] = useState(false);
  const save = async (changes: Update<'profiles'>) => {
    setBusy(true);
    const { location } = changes;
    const city = location !== undefined && { city: cityOfLocation(location, profile?.city) };
    const isStored = !Object.keys(changes).length || (await updateProfile({ ...changes, ...city }));
    setBusy(false);
    return isStored;
  };
  return { busy, save };
}
