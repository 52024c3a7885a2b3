import { useEffect, useEffectEvent } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { fetchDoor, openDoors } from '../doors';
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
  const start = useLatest();
  const welcome = useEffectEvent(async () => {
    if (await openTutorial('welcome')) markLaunched();
  });
  // Whoever has opened another one by then is left to it.
  const isDue = isReady && !hasLaunched && !activeTutorial && !isAwaited;
  useEffect(() => {
    if (!isDue) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const come = async () => {
      const isFree = start();
      // On a slow line its code comes seconds later: somebody may have opened an event by then.
      await Promise.all([import('./tutorials'), fetchDoor('tutorialSteps')]).catch(() => {});
      if (isFree()) void welcome();
    };
    const wait = () => {
      clearTimeout(timer);
      start();
      timer = isReading() ? undefined : setTimeout(come, AFTER_MS);
    };
    wait();
    const endWatch = openDoors.watch(wait);
    return () => {
      endWatch();
      clearTimeout(timer);
      start();
    };
  }, [isDue]);
}
