import type { useGuestTap } from '../eventkit/useGuestTap';
import type { useHeldCard } from './useHeldCard';

/**
 * A guest who signs in for an event is back at its card, wherever that stands then. Answers what makes such a deed of
 * one that members do: `act` asks the guest to sign in, and `goOn` follows once they have.
 */
export function useForMembers(
  userId: string | null,
  guest: ReturnType<typeof useGuestTap>,
  card: ReturnType<typeof useHeldCard>,
) {
  return <G extends [about?: string | { id: string }, ...unknown[]]>(
    act: (...given: G) => void,
    goOn?: (...given: G) => void,
  ) =>
    (...given: G) => {
      const [about] = given;
      if (!userId) {
        guest.tap(goOn && (() => goOn(...given)), card.letGo);
        const eventId = typeof about === 'string' ? about : about?.id;
        if (eventId) card.hold(eventId);
        else card.letGo();
      }
      act(...given);
    };
}
