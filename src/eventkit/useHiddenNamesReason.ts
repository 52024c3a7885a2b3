import { readHiddenNamesReason } from '../data/events/night/presence';
import { useRead } from '../data/kit/useRead';
import { useIdentity } from '../shell/identity/useIdentity';

export const INCOGNITO_NAMES_TEXT = 'In Incognito mode you see only your friends.';

/** Explains why a list of visitors contains only friends. */
export const HIDDEN_NAMES_TEXTS = {
  incognito: 'While you hide, and for ten minutes afterwards, you see only your friends.',
  newcomer: 'As a new member you see only your friends, until you are let in at the door.',
  unlocated: "Your location didn't confirm this Touch Down, so you see only your friends.",
};

/** Returns whether the user is in Incognito mode without a beacon, where other people's lists show only friends. */
export function useIsIncognito() {
  const { identityMode, beaconActive } = useIdentity();
  return identityMode === 'celebrity' && !beaconActive;
}

/**
 * Returns why the user sees only friends among the visitors of an event, or of events in general; null if
 * they see everybody, undefined while loading.
 */
export function useHiddenNamesReason(userId: string | null, eventId?: string, refetchKey = '') {
  const isIncognito = useIsIncognito();
  return useRead(
    `${userId} ${eventId}`,
    async () => (userId ? readHiddenNamesReason(eventId) : null),
    `${isIncognito} ${refetchKey}`,
  ).value;
}
