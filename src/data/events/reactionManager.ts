import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore } from '../../core/backend/requests';
import type { ToggleCounts } from '../kit/useToggles';

export const ReactionManager = {
  /** Sets the user's only reaction to an event; null removes it. */
  async set(eventId: string, userId: string, key: string | null): Promise<boolean> {
    const who = { p_event_id: eventId, p_user_id: userId };
    const { isStored, reason, error } = await callStore('EventReactions.set', async () =>
      key
        ? backendClient.rpc('upsert_event_reaction', { ...who, p_key: key })
        : backendClient.rpc('remove_event_reaction', who),
    );
    if (isStored) return true;
    if (reason) throw error;
    // The write may have succeeded with its response lost.
    const counts = await ReactionManager.fetchCounts(eventId);
    return counts?.mine.join() === (key ?? '');
  },

  /** Returns the count of each reaction and the user's own ones. A user can give several. */
  async fetchCounts(eventId: string): Promise<ToggleCounts | undefined> {
    const rows = await callRead('EventReactions.fetchCounts', () =>
      backendClient.rpc('event_reaction_counts', { p_event_id: eventId }),
    );
    return (
      rows && {
        counts: Object.fromEntries(rows.map(({ reaction_key, total }) => [reaction_key, total])),
        mine: rows.filter(({ mine }) => mine).map(({ reaction_key }) => reaction_key),
      }
    );
  },

  /** Adds a reaction and keeps the user's others. */
  add: (eventId: string, userId: string, key: string) =>
    callStore('EventReactions.add', () =>
      backendClient.rpc('add_event_reaction', {
        p_event_id: eventId,
        p_user_id: userId,
        p_key: key,
      }),
    ),

  async remove(eventId: string, userId: string, key: string) {
    const result = await callStore('EventReactions.remove', () =>
      backendClient.rpc('remove_event_reaction', {
        p_event_id: eventId,
        p_user_id: userId,
        p_reaction_key: key,
      }),
    );
    if (result.isStored !== undefined) return result;
    // The write may have succeeded with its response lost. Reactions without any count are missing from the
    // result.
    const counts = await ReactionManager.fetchCounts(eventId);
    return counts && !counts.mine.includes(key) ? { isStored: true, data: counts.counts[key] ?? 0 } : result;
  },

  /** Returns the latest hundred people with their reactions; undefined if the request fails. */
  fetchReactors: (eventId: string) =>
    callRead('EventReactions.fetchReactors', () =>
      backendClient.rpc('event_reactors', { p_event_id: eventId }),
    ),
};
