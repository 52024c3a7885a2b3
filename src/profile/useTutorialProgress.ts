import { useTutorial } from '../shell/tutorials/TutorialProvider';

export const TUTORIALS_FOR_FIRST_BADGE = 3;
export const TUTORIALS_COLOR = '#8b5cf6';

/** Returns the number of completed tutorials; `isNew` until the first badge is reached. */
export function useTutorialProgress() {
  const { completed, isReady } = useTutorial();
  return { done: completed.length, isReady, isNew: isReady && completed.length < TUTORIALS_FOR_FIRST_BADGE };
}
