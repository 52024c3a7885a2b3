import { useRead } from '../../data/kit/useRead';
import type { RsvpTier } from '../../data/records';
import { eventStore, useMarks } from '../../eventkit/eventStore';
import { tierPlaces } from '../../eventkit/tiers';
import { useEventNews } from '../../eventkit/useEventNews';
import { readPlaces } from './readPlaces';

/** Who holds places and who waits for one as it is now, the viewer among them as soon as that is stored. */
export function usePlaces(eventId: string, userId: string | null) {
  const { state, value, reload, change } = useRead(`${eventId} ${userId}`, () => readPlaces(eventId));
  const { answer, tier, line: ownLine } = useMarks(eventId);
  const ownTier = answer === 'not_going' ? null : tier;
  useEventNews(eventId, 'places', reload, (places) => {
    // Whoever has just taken a place or given it back reads whether it is among them, and who waits may have one now.
    const isSettled =
      !eventStore.underway(eventId, 'tier') &&
      (value?.own_tier ?? null) === ownTier &&
      ownLine === null &&
      (value?.own_line ?? null) === null &&
      value?.strangers === undefined;
    return isSettled && change((known) => ({ ...known, ...places }));
  });
  return {
    isReading: state === 'loading' && !value,
    hasFailed: state === 'error' && !value,
    reload,
    ownTier,
    ownLine,
    strangers: value?.strangers ?? 0,
    /** Null without a limit; undefined while nobody knows. */
    left(of: RsvpTier) {
      if (!value) return tierPlaces(of, 0) === null ? null : undefined;
      const own = Number(ownTier === of.id) - Number(value.own_tier === of.id);
      return tierPlaces(of, (value.taken[of.id] ?? 0) + own);
    },
    waiting(line: string) {
      const own = Number(ownLine === line) - Number(value?.own_line === line);
      return Math.max(0, (value?.waiting[line] ?? 0) + own);
    },
    /** In whichever line, for the host. */
    allWaiting: Object.values(value?.waiting ?? {}).reduce((sum, line) => sum + line, 0),
  };
}
