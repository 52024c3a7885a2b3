import { useHides } from '../../shell/identity/useHides';
import { useAuth } from '../../shell/session/useAuth';

/** Whether others find what the viewer offers: nobody who hides stands in the marketplace. */
export function useIsListed() {
  const hides = useHides();
  const { profile } = useAuth();
  return !hides && profile?.is_discoverable !== false;
}
