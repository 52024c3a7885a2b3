import { useIdentity } from './useIdentity';

/** Whether others can't see now who the user is: nor what they tell. */
export function useIsHidden() {
  const { identityMode, isVisible } = useIdentity();
  return identityMode === 'ghost' || !isVisible();
}
