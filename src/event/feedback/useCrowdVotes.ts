import { useEffect } from 'react';
import { CrowdVotes } from '../../data/events/night/crowdVotes';
import { useChoices } from '../../data/kit/useChoices';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';

/** Refresh regularly: old votes expire without a broadcast. */
const REFRESH_INTERVAL_MS = 5 * 60_000;

/** Returns the votes on how full the venue is, including the user's own pending vote. */
export function useCrowdVotes(eventId: string, userId: string | null) {
  const { state, questions, reload, applyUpdate, choose } = useChoices({
    subject: `${eventId} ${userId}`,
    async read() {
      const votes = await CrowdVotes.fetch(eventId);
      return votes && { crowd: { totals: votes.totals, choice: votes.mine ? `${votes.mine}` : null } };
    },
    write: (_, level) => CrowdVotes.vote(eventId, userId ?? '', Number(level)),
  });
  const { totals = {}, choice = null } = questions?.crowd ?? {};
  useEventBroadcasts(eventId, 'crowd', reload, (payload) =>
    applyUpdate(({ crowd }) => ({ crowd: { ...crowd, totals: payload } })),
  );

  const hasVotes = Object.values(totals).some((total) => total > 0);
  useEffect(() => {
    if (!hasVotes) return;
    const timer = setInterval(reload, REFRESH_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [hasVotes, eventId, userId]);

  return {
    state,
    reload,
    totals,
    own: choice && Number(choice),
    vote: (level: number) => (userId ? choose('crowd', `${level}`) : undefined),
  };
}
