import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { storeAndCount } from '../kit/storeAndCount';
import type { ToggleCounts } from '../kit/useToggles';

const RETRY_OPTIONS = { attemptsPerTier: 2, baseMs: 200 };

export const EventReactions = {
  /** Gives an event this person's one reaction in place of any other; null takes it back. */
  async set(eventId: string, userId: string, key: string | null): Promise<boolean> {
    const who = { p_event_id: eventId, p_user_id: userId };
    const isStored = await callWrite(
      'EventReactions.set',
      [
        () =>
          key
            ? backendClient.rpc('upsert_event_reaction', { ...who, p_key: key })
            : backendClient.rpc('remove_event_reaction', who),
      ],
      { ...RETRY_OPTIONS, throwsRefusal: true },
    );
    if (isStored) return true;
    // Only the answer may have got lost.
    const counts = await EventReactions.fetchCounts(eventId);
    return counts?.mine.join() === (key ?? '');
  },

  /** How often each key was given, and which this person gave: any number of them. */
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

  /** One key beside the person's others. */
  add: (eventId: string, userId: string, key: string) =>
    storeAndCount(
      'EventReactions.add',
      () =>
        backendClient.rpc('add_event_reaction', {
          p_event_id: eventId,
          p_user_id: userId,
          p_key: key,
        }),
      RETRY_OPTIONS,
    ),

  async remove(eventId: string, userId: string, key: string) {
    const left = await storeAndCount(
      'EventReactions.remove',
      () =>
        backendClient.rpc('remove_event_reaction', {
          p_event_id: eventId,
          p_user_id: userId,
          p_reaction_key: key,
        }),
      RETRY_OPTIONS,
    );
    if (left !== false) return left;
    // Only the answer may have got lost; a key that nobody gives any more isn't counted.
    const counts = await EventReactions.fetchCounts(eventId);
    return !!counts && !counts.mine.includes(key) && (counts.counts[key] ?? 0);
  },

  /** Who reacted, and with what: the latest hundred; undefined when that could not be read. */
  fetchReactors: (eventId: string) =>
    callRead('EventReactions.fetchReactors', () =>
      backendClient.rpc('event_reactors', { p_event_id: eventId }),
    ),
};
