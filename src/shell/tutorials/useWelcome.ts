import { useEffect, useEffectEvent } from 'react';
import { useTutorial } from './TutorialProvider';

const AFTER_MS = 1200;

/** Opens the welcome tutorial on the first launch, and again after the tutorials were reset. */
export function useWelcome() {
  const { isReady, hasLaunched, activeTutorial, openTutorial, markLaunched } = useTutorial();
  const welcome = useEffectEvent(async () => {
    if (await openTutorial('welcome')) markLaunched();
  });
  // Whoever has opened another one by then is left to it.
  const isDue = isReady && !hasLaunched && !activeTutorial;
  useEffect(() => {
    if (!isDue) return;
    const timer = setTimeout(() => welcome(), AFTER_MS);
    return () => clearTimeout(timer);
  }, [isDue]);
}
