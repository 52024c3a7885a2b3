import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { storedCount } from '../kit/storedCount';
import type { Toggles } from '../kit/useToggles';

const WAYS = { attemptsPerTier: 2, baseMs: 200 };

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
      { ...WAYS, raisesNo: true },
    );
    if (isStored) return true;
    // Only the answer may have got lost.
    const known = await EventReactions.fetchCounts(eventId);
    return known?.mine.join() === (key ?? '');
  },

  /** How often each key was given, and which this person gave: any number of them. */
  async fetchCounts(eventId: string): Promise<Toggles | undefined> {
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
    storedCount(
      'EventReactions.add',
      () =>
        backendClient.rpc('add_event_reaction', {
          p_event_id: eventId,
          p_user_id: userId,
          p_key: key,
        }),
      WAYS,
    ),

  async remove(eventId: string, userId: string, key: string) {
    const left = await storedCount(
      'EventReactions.remove',
      () =>
        backendClient.rpc('remove_event_reaction', {
          p_event_id: eventId,
          p_user_id: userId,
          p_reaction_key: key,
        }),
      WAYS,
    );
    if (left !== false) return left;
    // Only the answer may have got lost; a key that nobody gives any more isn't counted.
    const known = await EventReactions.fetchCounts(eventId);
    return !!known && !known.mine.includes(key) && (known.counts[key] ?? 0);
  },

  /** Who reacted, and with what: the latest hundred; undefined when that could not be read. */
  fetchReactors: (eventId: string) =>
    callRead('EventReactions.fetchReactors', () =>
      backendClient.rpc('event_reactors', { p_event_id: eventId }),
    ),
};
