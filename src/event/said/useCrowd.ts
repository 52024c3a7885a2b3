import { useEffect, useState } from 'react';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { CrowdVotes } from '../../data/events/crowdVotes';
import { ON_ITS_WAY_MS } from '../../data/kit/news';
import { useRead } from '../../data/kit/useRead';
import { useEventNews } from '../../eventkit/useEventNews';

/** Votes grow old without anybody saying so. */
const AGAIN_MS = 5 * 60_000;

interface Vote {
  level: number | null;
  /** When it was stored: whatever was read later knows of it. */
  storedAt?: number;
}

/** How full people find it, with the viewer's own vote counted from the tap on. */
export function useCrowd(eventId: string, userId: string | null) {
  const {
    state,
    value,
    reload,
    change: changeRead,
  } = useRead(`${eventId} ${userId}`, async () => {
    const askedAt = Date.now();
    const votes = await CrowdVotes.fetch(eventId);
    return votes && { ...votes, askedAt };
  });
  const [vote, setVote] = useState<Vote | null>(null);
  const change = useOptimistic();
  const stored = value?.mine ?? null;
  const isKnown = !vote || (vote.storedAt !== undefined && !!value && vote.storedAt < value.askedAt);
  const own = isKnown ? stored : vote.level;
  const totals = { ...value?.totals };
  if (stored) totals[stored]--;
  if (own) totals[own] = (totals[own] ?? 0) + 1;

  useEventNews(eventId, 'crowd', reload, (told) => {
    const now = Date.now();
    // Only reading tells whether a vote that was just given is among them.
    if (vote && (vote.storedAt === undefined || now - vote.storedAt < ON_ITS_WAY_MS)) return false;
    return changeRead(() => ({ totals: told, mine: own, askedAt: now }));
  });

  const hasVotes = Object.values(totals).some((total) => total > 0);
  useEffect(() => {
    if (!hasVotes) return;
    const timer = setInterval(reload, AGAIN_MS);
    return () => clearInterval(timer);
  }, [hasVotes, eventId, userId]);

  return {
    state,
    reload,
    totals,
    own,
    vote(level: number) {
      if (!userId) return;
      return change({
        apply: () => setVote({ level }),
        async write() {
          const isStored = await CrowdVotes.vote(eventId, userId, level);
          const storedAt = Date.now();
          if (isStored) setVote((now) => (now?.level === level ? { level, storedAt } : now));
          return isStored;
        },
        undo: () => setVote({ level: own, storedAt: Date.now() }),
      });
    },
  };
}
