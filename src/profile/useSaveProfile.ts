import { useState } from 'react';
import type { Update } from '../data/records';
import { useAuth } from '../shell/session/useAuth';

/** Stores what a form has changed in the own row; without a change there is nothing to send. */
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
