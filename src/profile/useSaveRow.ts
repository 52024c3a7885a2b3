import { useState } from 'react';
import { cityIn } from '../data/business/missionWords';
import type { Update } from '../data/records';
import { useAuth } from '../shell/session/useAuth';

/** Whoever says that they live elsewhere now is shown what is on there. */
function withCity(changes: Update<'profiles'>): Update<'profiles'> {
  const city = cityIn(changes.location ?? '');
  return city ? { ...changes, city } : changes;
}

/** Stores what a form has changed in the own row; without a change there is nothing to send. */
export function useSaveRow() {
  const { updateProfile } = useAuth();
  const [busy, setBusy] = useState(false);
  const save = async (changes: Update<'profiles'>) => {
    setBusy(true);
    const stored = !Object.keys(changes).length || (await updateProfile(withCity(changes)));
    setBusy(false);
    return stored;
  };
  return { busy, save };
}
