import type { useContinueAfterSignIn } from '../eventkit/useContinueAfterSignIn';
import type { useAnchoredCard } from './useAnchoredCard';

/**
 * A guest who signs in for an event is back at its card, wherever that stands then. Answers what makes such a deed of
 * one that members do: `act` asks the guest to sign in, and `goOn` follows once they have.
 */
export function useRequireSignIn(
  userId: string | null,
  guest: ReturnType<typeof useContinueAfterSignIn>,
  card: ReturnType<typeof useAnchoredCard>,
) {
  return <G extends [about?: string | { id: string }, ...unknown[]]>(
    act: (...given: G) => void,
    goOn?: (...given: G) => void,
  ) =>
    (...args: G) => {
      const [about] = args;
      if (!userId) {
        guest.tap(goOn && (() => goOn(...args)), card.letGo);
        const eventId = typeof about === 'string' ? about : about?.id;
        if (eventId) card.hold(eventId);
        else card.letGo();
      }
      act(...args);
    };
}
