import { useMinute } from '../../core/hooks/useMinute';
import { isOver } from '../../data/events/eventHours';
import { useRead } from '../../data/kit/useRead';
import { rankByHeat } from '../../data/ranking/heat';
import { TrendingManager } from '../../data/ranking/trendingManager';
import { useStanding } from '../../eventkit/eventStore';
import { readListed } from '../../eventkit/reads';

/** Returns the events that draw most people today and tomorrow. Each `turn` reads them again. */
export function useHottest(turn: number, limit: number) {
  const now = useMinute();
  const stands = useStanding();
  const { state, value } = useRead(
    'happening',
    async () => {
      const events = await readListed(TrendingManager.fetchHappeningNow);
      return events && { events, readAt: Date.now() };
    },
    String(turn),
  );
  // Ranked as of the read, so that rows don't change places every minute.
  const events = rankByHeat(
    value?.events.filter((event) => stands(event) && !isOver(event, now)),
    value?.readAt ?? 0,
  ).slice(0, limit);
  return { events, isLoading: state === 'loading' && !value };
}
