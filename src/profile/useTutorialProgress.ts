import { useTutorial } from '../shell/tutorials/TutorialProvider';

/** So many make the first badge. */
export const TUTORIALS_FOR_FIRST_BADGE = 3;
export const TUTORIALS_COLOR = '#8b5cf6';

/** How many tutorials the person has been through; `isNew` while some are still to come. */
export function useTutorialProgress() {
  const { completed, isReady } = useTutorial();
  return { done: completed.length, isReady, isNew: isReady && completed.length < TUTORIALS_FOR_FIRST_BADGE };
}
