import { useIsHidden } from '../../shell/identity/useIsHidden';
import { useAuth } from '../../shell/session/useAuth';

/** Whether others find what the viewer offers: nobody who hides stands in the marketplace. */
export function useIsListedInMarket() {
  const hides = useIsHidden();
  const { profile } = useAuth();
  return !hides && profile?.is_discoverable !== false;
}
