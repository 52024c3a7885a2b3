import { useEffect, useEffectEvent } from 'react';
import { openDoors } from '../doors';
import { useTutorial } from './TutorialProvider';

const AFTER_MS = 1200;

/** Whoever came by a friend's link reads the event first, or signs up. A reset is asked for in the tutorial centre. */
const isReading = () => openDoors.get().some(({ name }) => name !== 'tutorials');

/**
 * Opens the welcome tutorial on the first launch, and again after the tutorials were reset. `isAwaited`: the event of a link
 * is still on its way.
 */
export function useWelcome(isAwaited: boolean) {
  const { isReady, hasLaunched, activeTutorial, openTutorial, markLaunched } = useTutorial();
  const welcome = useEffectEvent(async () => {
    if (await openTutorial('welcome')) markLaunched();
  });
  // Whoever has opened another one by then is left to it.
  const isDue = isReady && !hasLaunched && !activeTutorial && !isAwaited;
  useEffect(() => {
    if (!isDue) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const wait = () => {
      clearTimeout(timer);
      timer = isReading() ? undefined : setTimeout(() => welcome(), AFTER_MS);
    };
    wait();
    const endWatch = openDoors.watch(wait);
    return () => {
      endWatch();
      clearTimeout(timer);
    };
  }, [isDue]);
}
