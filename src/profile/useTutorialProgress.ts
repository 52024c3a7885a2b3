import { useTutorial } from '../shell/tutorials/TutorialProvider';

/** Users who have completed this many know their way around. */
export const FIRST_TUTORIALS = 3;
export const TUTORIALS_COLOR = '#8b5cf6';

/** Returns the number of completed tutorials; `isNew` until the first ones are done. */
export function useTutorialProgress() {
  const { completed, isReady } = useTutorial();
  return { done: completed.length, isReady, isNew: isReady && completed.length < FIRST_TUTORIALS };
}
