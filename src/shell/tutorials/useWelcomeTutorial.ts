import { useEffect, useEffectEvent } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { loadScreen, screenStack } from '../screens';
import { useTutorial } from './TutorialProvider';

const WELCOME_DELAY_MS = 1200;

/** Whoever came by a friend's link reads the event first, or signs up. A reset is asked for in the tutorial centre. */
const isScreenOpen = () => screenStack.get().some(({ name }) => name !== 'tutorials');

/**
 * Opens the welcome tutorial on the first launch, and again after the tutorials were reset. `isAwaited`: the event of a link
 * is still on its way.
 */
export function useWelcomeTutorial(isAwaited: boolean) {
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
    const loadAndOpen = async () => {
      const isStillWanted = start();
      // On a slow line its code comes seconds later: somebody may have opened an event by then.
      await Promise.all([import('./tutorials'), loadScreen('tutorialSteps')]).catch(() => {});
      if (isStillWanted()) void welcome();
    };
    const restartTimer = () => {
      clearTimeout(timer);
      start();
      timer = isScreenOpen() ? undefined : setTimeout(loadAndOpen, WELCOME_DELAY_MS);
    };
    restartTimer();
    const endWatch = screenStack.watch(restartTimer);
    return () => {
      endWatch();
      clearTimeout(timer);
      start();
    };
  }, [isDue]);
}
