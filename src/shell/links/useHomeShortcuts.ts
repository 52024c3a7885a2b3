import { useEffect, useEffectEvent, useState } from 'react';
import { watchHomeShortcuts } from '../../device/homeShortcuts';
import { openDoor, openSignIn } from '../doors';
import { useAuth } from '../session/useAuth';
import type { Navigation } from '../useNavigation';

/** Follows what somebody chose in the menu of the app's icon; `app.config.js` names the choices. */
export function useHomeShortcuts({ leadTo }: Pick<Navigation, 'leadTo'>) {
  const { user, loading } = useAuth();
  const [chosen, setChosen] = useState<string | null>(null);
  useEffect(() => watchHomeShortcuts(setChosen), []);

  const follow = useEffectEvent((type: string) => {
    if (type.endsWith('.search')) leadTo('explore');
    else if (type.endsWith('.createreel')) user ? openDoor('newReel', {}) : openSignIn();
  });
  // A start by the menu comes before it is known who is signed in.
  useEffect(() => {
    if (loading || !chosen) return;
    setChosen(null);
    follow(chosen);
  }, [chosen, loading]);
}
