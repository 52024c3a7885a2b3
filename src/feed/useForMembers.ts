import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { useGuestTap } from '../eventkit/useGuestTap';

/** So long after signing in the list may still be put in order for the person's own city. */
const SETTLES_MS = 8000;

/**
 * A guest who signs in for an event is back at its card, wherever that stands then. Answers what makes such a deed of
 * one that members do: `act` asks the guest to sign in, and `goOn` follows once they have.
 */
export function useForMembers(
  userId: string | null,
  guest: ReturnType<typeof useGuestTap>,
  /** In the whole list, below what stands between the cards; -1 when it isn't there. */
  placeOf: (eventId: string) => number,
  show: (eventId: string) => void,
) {
  const [eventId, setEventId] = useState<string | null>(null);
  const place = eventId ? placeOf(eventId) : -1;
  const known = useRef(-1);
  const follow = useEffectEvent(() => {
    const hasMoved = known.current >= 0 && place >= 0 && place !== known.current;
    known.current = place;
    if (eventId && userId && hasMoved) show(eventId);
  });
  useEffect(() => follow(), [place]);
  useEffect(() => {
    if (!userId || !eventId) return;
    const timer = setTimeout(() => setEventId(null), SETTLES_MS);
    return () => clearTimeout(timer);
  }, [userId, eventId]);

  return <G extends [about?: string | { id: string }, ...unknown[]]>(
    act: (...given: G) => void,
    goOn?: (...given: G) => void,
  ) =>
    (...given: G) => {
      const [about] = given;
      if (!userId) {
        guest.tap(goOn && (() => goOn(...given)), () => setEventId(null));
        setEventId((typeof about === 'string' ? about : about?.id) ?? null);
      }
      act(...given);
    };
}
