import type { useContinueAfterSignIn } from '../eventkit/useContinueAfterSignIn';
import type { useAnchoredCard } from './useAnchoredCard';

/**
 * Wraps card actions that require an account. When signed out, `act` opens the sign-in, and `continueAction`
 * runs once the user has signed in. The tapped card stays in place.
 */
export function useRequireSignIn(
  userId: string | null,
  afterSignIn: ReturnType<typeof useContinueAfterSignIn>,
  card: ReturnType<typeof useAnchoredCard>,
) {
  return <G extends [target?: string | { id: string }, ...unknown[]]>(
    act: (...args: G) => void,
    continueAction?: (...args: G) => void,
  ) =>
    (...args: G) => {
      const [target] = args;
      if (!userId) {
        afterSignIn.tap(continueAction && (() => continueAction(...args)), card.release);
        const eventId = typeof target === 'string' ? target : target?.id;
        if (eventId) card.hold(eventId);
        else card.release();
      }
      act(...args);
    };
}
