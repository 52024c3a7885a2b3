import { useEffect, useEffectEvent, useRef } from 'react';
import { BackHandler } from 'react-native';
import { backStack } from '../ui/overlay/backStack';
import { markNavigation } from './createStillWantedCheck';
import { deadLink } from './links/deadLink';
import { HOME_TAB } from './paths';
import { screenStack } from './screens';
import type { Navigation } from './useNavigation';

const EXIT_PRESS_MS = 2000;

/**
 * Handles the device's back button: closes the top screen, then returns to the home tab, then exits on a
 * second press.
 */
export function useBackButton({ tab, targetEvent, targetHandled, change }: Navigation) {
  const leaving = useRef<ReturnType<typeof setTimeout> | null>(null);

  const back = useEffectEvent(() => {
    markNavigation();
    const newest = screenStack.get().at(-1);
    if (backStack.pop()) return;
    if (newest) return screenStack.close(newest.id);
    if (deadLink.isShown()) return deadLink.close();
    if (targetEvent) return targetHandled();
    if (tab !== HOME_TAB) return change(HOME_TAB);
    if (leaving.current) return BackHandler.exitApp();
    leaving.current = setTimeout(() => {
      leaving.current = null;
    }, EXIT_PRESS_MS);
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
