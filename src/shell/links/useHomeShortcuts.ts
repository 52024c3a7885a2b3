import { useEffect, useEffectEvent, useState } from 'react';
import { watchHomeShortcuts } from '../../device/homeShortcuts';
import { openScreen, openSignIn } from '../screens';
import { useAuth } from '../session/useAuth';
import type { Navigation } from '../useNavigation';

/** Follows what somebody chose in the menu of the app's icon; `app.config.js` names the choices. */
export function useHomeShortcuts({ leadTo }: Pick<Navigation, 'leadTo'>) {
  const { user, loading } = useAuth();
  const [shortcut, setShortcut] = useState<string | null>(null);
  useEffect(() => watchHomeShortcuts(setShortcut), []);

  const follow = useEffectEvent((type: string) => {
    if (type.endsWith('.search')) leadTo('explore');
    else if (type.endsWith('.createreel')) user ? openScreen('newReel', {}) : openSignIn();
  });
  // A start by the menu comes before it is known who is signed in.
  useEffect(() => {
    if (loading || !shortcut) return;
    setShortcut(null);
    follow(shortcut);
  }, [shortcut, loading]);
}
