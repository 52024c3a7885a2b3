import { readEventCounts } from '../data/events/eventCounts';
import { useRead } from '../data/kit/useRead';
import { useEventNews } from '../eventkit/useEventNews';

/** The event's figures, which move as people answer, like it and are let in. */
export function useEventCounts(eventId: string) {
  const counts = useRead(eventId, () => readEventCounts(eventId));
  useEventNews(eventId, 'counts', counts.reload, (news) => counts.change((now) => ({ ...now, ...news })));
  useEventNews(eventId, 'tagged', counts.reload);
  useEventNews(eventId, 'team_counts', counts.reload);
  useEventNews(eventId, 'door', counts.reload, (door) => counts.change((now) => ({ ...now, door })));
  return counts;
}
