import { useIdentity } from './useIdentity';

/** Returns whether the user's name is hidden from others now. */
export function useIsHidden() {
  const { identityMode, isVisible } = useIdentity();
  return identityMode === 'ghost' || !isVisible();
}
