import { useEffect, useEffectEvent, useRef } from 'react';
import { BackHandler } from 'react-native';
import { backStack } from '../ui/overlay/backStack';
import { HOME } from './address';
import { openDoors } from './doors';
import { noteTurn } from './stillWaits';
import type { Navigation } from './useNavigation';

const AGAIN_MS = 2000;

/** The device's back button: closes what is open, then leads home, and leaves on a second press there. */
export function useBackButton({ tab, targetEvent, targetHandled, change }: Navigation) {
  const leaving = useRef<ReturnType<typeof setTimeout> | null>(null);

  const back = useEffectEvent(() => {
    noteTurn();
    const newest = openDoors.get().at(-1);
    if (backStack.pop()) return;
    if (newest) return openDoors.close(newest.id);
    if (targetEvent) return targetHandled();
    if (tab !== HOME) return change(HOME);
    if (leaving.current) return BackHandler.exitApp();
    leaving.current = setTimeout(() => {
      leaving.current = null;
    }, AGAIN_MS);
  });

  useEffect(() => {
    const listener = BackHandler.addEventListener('hardwareBackPress', () => {
      back();
      return true;
    });
    return () => {
      listener.remove();
      if (leaving.current) clearTimeout(leaving.current);
      leaving.current = null;
    };
  }, []);
}
