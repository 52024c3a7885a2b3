import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { refusalText } from '../kit/refusal';
import type { Profile, Row } from '../records';

const ECHO = 'id, body, likes, parent_id, created_at, user_id';
const WITH_AUTHOR = `${ECHO}, profiles(username, avatar_url, writing_style)` as const;
/** Of the likes one reads the own ones alone. */
const WITH_OWN_LIKE = `${WITH_AUTHOR}, echo_likes(user_id)` as const;

export type EchoOrder = 'top' | 'new';

/** A short public word about an event, or an answer to one. */
export interface Echo
  extends Pick<Row<'echoes'>, 'id' | 'body' | 'likes' | 'parent_id' | 'created_at' | 'user_id'> {
  /** Missing for people who hide. */
  profiles?: Pick<Profile, 'username' | 'avatar_url' | 'writing_style'> | null;
  echo_likes?: { user_id: string }[];
}

const LIKE_WAYS = { attemptsPerTier: 3, baseMs: 300 };

export const Echoes = {
  /** So many of them, the first ones of this order, and what they answer. */
  fetch(eventId: string, userId: string | null, order: EchoOrder, most: number): Promise<Echo[] | undefined> {
    const ask = () =>
      backendClient.rpc('event_echoes', { p_event_id: eventId, p_newest: order === 'new', p_limit: most });
    return callRead<{ data: Echo[]; error: null }>('Echoes.fetch', async () => {
      const answer = userId ? await ask().select(WITH_OWN_LIKE) : await ask().select(WITH_AUTHOR);
      return answer as { data: Echo[]; error: null };
    });
  },

  /** Whether it is stored; if not, the backend's own reason where it gave one. */
  async post(echo: Pick<Row<'echoes'>, 'id' | 'event_id' | 'user_id' | 'body' | 'parent_id'>) {
    let reason: string | null = null;
    const isStored = await callWrite(
      'Echoes.post',
      async () => {
        const answer = await backendClient.from('echoes').insert(echo);
        reason = answer.error && refusalText(answer.error);
        return answer;
      },
      { newId: echo.id },
    );
    return { isStored, reason: reason as string | null };
  },

  /** The database counts what it stores. */
  like: (echoId: string, on: boolean) =>
    callWrite(
      'Echoes.like',
      [() => backendClient.rpc(on ? 'increment_echo_like' : 'decrement_echo_like', { p_echo_id: echoId })],
      LIKE_WAYS,
    ),
};
