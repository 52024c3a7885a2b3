import { useEffect, useEffectEvent, useState } from 'react';
import { watchHomeShortcuts } from '../../device/homeShortcuts';
import { openScreen, openSignIn } from '../screens';
import { useAuth } from '../session/useAuth';
import type { Navigation } from '../useNavigation';

/** Handles the shortcuts in the menu of the app icon, which `app.config.js` defines. */
export function useHomeShortcuts({ leadTo }: Pick<Navigation, 'leadTo'>) {
  const { user, loading } = useAuth();
  const [shortcut, setShortcut] = useState<string | null>(null);
  useEffect(() => watchHomeShortcuts(setShortcut), []);

  const follow = useEffectEvent((type: string) => {
    if (type.endsWith('.search')) leadTo('explore');
    else if (type.endsWith('.createreel')) user ? openScreen('newReel', {}) : openSignIn();
  });
  // A shortcut can start the app, so wait until the session is known.
  useEffect(() => {
    if (loading || !shortcut) return;
    setShortcut(null);
    follow(shortcut);
  }, [shortcut, loading]);
}
