import { useMinute } from '../../core/hooks/useMinute';
import { isOver } from '../../data/events/eventHours';
import { useRead } from '../../data/kit/useRead';
import { rankByHeat } from '../../data/ranking/heat';
import { TrendingManager } from '../../data/ranking/trendingManager';
import { readEventList } from '../../eventkit/eventReads';
import { useIsEventListed } from '../../eventkit/eventStore';

/** Returns the most popular events of today and tomorrow. Each new `refreshKey` reloads them. */
export function useHottestEvents(refreshKey: number, limit: number) {
  const now = useMinute();
  const isListed = useIsEventListed();
  const { state, value } = useRead(
    'happening',
    async () => {
      const events = await readEventList(() => TrendingManager.fetchHappeningNow());
      return events && { events, readAt: Date.now() };
    },
    String(refreshKey),
  );
  // Rank by the time of the request, so that rows don't change places every minute.
  const events = rankByHeat(
    value?.events.filter((event) => isListed(event) && !isOver(event, now)),
    value?.readAt ?? 0,
  ).slice(0, limit);
  return { events, isLoading: state === 'loading' && !value };
}
