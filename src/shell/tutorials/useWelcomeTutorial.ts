import { useEffect, useEffectEvent } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { loadScreen, screenStack } from '../screens';
import { useTutorial } from './TutorialProvider';

const WELCOME_DELAY_MS = 1200;

/**
 * Returns whether the welcome tutorial has to wait, for example for a linked event or the sign-up. The
 * tutorial list doesn't count, because it contains the reset.
 */
const isScreenOpen = () => screenStack.get().some(({ name }) => name !== 'tutorials');

/**
 * Opens the welcome tutorial on the first launch and after a reset, but not while a linked event is loading.
 */
export function useWelcomeTutorial(isLinkedEventPending: boolean) {
  const { isReady, hasLaunched, activeTutorial, openTutorial, markLaunched } = useTutorial();
  const start = useLatest();
  const welcome = useEffectEvent(async () => {
    if (await openTutorial('welcome')) markLaunched();
  });
  // Don't replace a tutorial that the user has opened.
  const isDue = isReady && !hasLaunched && !activeTutorial && !isLinkedEventPending;
  useEffect(() => {
    if (!isDue) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const loadAndOpen = async () => {
      const isStillWanted = start();
      // On a slow connection its code takes seconds. The user may have opened an event by then.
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
