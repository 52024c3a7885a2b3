import { useState } from 'react';
import type { Update } from '../data/records';
import { useAuth } from '../shell/session/useAuth';

/** Saves the changes to the user's profile; skips the request without any. */
export function useSaveProfile() {
  const { updateProfile } = useAuth();
  const [busy, setBusy] = useState(false);
  const save = async (changes: Update<'profiles'>) => {
    setBusy(true);
    const isStored = !Object.keys(changes).length || (await updateProfile(changes));
    setBusy(false);
    return isStored;
  };
  return { busy, save };
}
