import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';

export const EventReactions = {
  /** Gives an event this person's one reaction in place of any other; null takes it back. */
  set: (eventId: string, userId: string, key: string | null): Promise<boolean> => {
    const who = { p_event_id: eventId, p_user_id: userId };
    return callWrite(
      'EventReactions.set',
      [
        () =>
          key
            ? backendClient.rpc('upsert_event_reaction', { ...who, p_key: key })
            : backendClient.rpc('remove_event_reaction', who),
      ],
      { attemptsPerTier: 2, baseMs: 200 },
    );
  },

  /** Who reacted, and with what: up to a hundred; undefined when that could not be read. */
  fetchReactors: (eventId: string) =>
    callRead('EventReactions.fetchReactors', () =>
      backendClient
        .from('event_reactions')
        .select('reaction_key, user_id, profiles(username, avatar_url)')
        .eq('event_id', eventId)
        .limit(100),
    ),
};
