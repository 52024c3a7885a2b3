import { useRead } from '../../data/kit/useRead';
import type { RsvpTier } from '../../data/records';
import { useMarks } from '../../eventkit/eventStore';
import { tierPlaces } from '../../eventkit/tiers';
import { useEventNews } from '../../eventkit/useEventNews';
import { readPlaces } from './readPlaces';

/** The places of an event's tiers as they are now, the viewer's own among them from the tap on. */
export function usePlaces(eventId: string, userId: string | null) {
  const { state, value, reload, change } = useRead(`${eventId} ${userId}`, () => readPlaces(eventId));
  const { answer, tier } = useMarks(eventId);
  const ownTier = answer === 'not_going' ? null : tier;
  useEventNews(eventId, 'places', reload, (places) => {
    // Whoever has just taken a place or given it back reads whether it is among them.
    return (value?.own_tier ?? null) === ownTier && change((known) => ({ ...known, ...places }));
  });
  return {
    isReading: state === 'loading' && !value,
    reload,
    ownTier,
    /** Null without a limit; undefined while nobody knows. */
    left(of: RsvpTier) {
      if (!value) return tierPlaces(of, 0) === null ? null : undefined;
      const own = Number(ownTier === of.id) - Number(value.own_tier === of.id);
      return tierPlaces(of, (value.taken[of.id] ?? 0) + own);
    },
  };
}
