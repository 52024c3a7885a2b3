import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { sortByScore } from './eventScore';

/** Maximum number of IDs in a query. More would exceed the maximum URL length. */
const MAX_IDS = 100;

/** Returns scores from 0 to 1: how much people with a similar taste like each event. */
export async function collaborativeScores(
  userId: string | null | undefined,
  eventIds: string[],
): Promise<Map<string, number>> {
  if (!userId || !eventIds.length) return new Map();
  const rows = await callRead('collaborativeScores', () =>
    backendClient.rpc('collaborative_scores', { p_event_ids: eventIds }),
  );
  return new Map(rows?.map(({ event_id, score }) => [event_id, Number(score)]));
}

async function routeScores(userId: string, eventIds: string[]) {
  const rows = await callRead('routeScores', () =>
    backendClient
      .from('event_traffic_routes')
      .select('event_id, route_score')
      .eq('user_id', userId)
      .in('event_id', eventIds.slice(0, MAX_IDS)),
  );
  return new Map(rows?.map(({ event_id, route_score }) => [event_id, Number(route_score)]));
}

/** Raises events that were routed to the user or that people with a similar taste like. */
export async function applyPersonalisedBoost<E extends { id: string; _heatScore?: number }>(
  events: E[],
  userId: string | null | undefined,
): Promise<E[]> {
  if (!userId || !events.length) return events;
  const ids = events.map(({ id }) => id);
  const [routed, shared] = await Promise.all([routeScores(userId, ids), collaborativeScores(userId, ids)]);
  if (!routed.size && !shared.size) return events;
  return sortByScore(
    events,
    ({ id, _heatScore = 0 }) => _heatScore * (1 + 0.8 * (routed.get(id) ?? 0) + 0.5 * (shared.get(id) ?? 0)),
  );
}
