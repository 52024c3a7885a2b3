import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callStore, type WriteResult } from '../../../core/backend/requests';
import { insertOnce } from '../../kit/insertOnce';
import { removeRow } from '../../kit/removeRow';
import type { Row, ScheduleSlot } from '../../records';
import type { RowChanges } from '../eventBroadcasts';

/** Fields that a vote changes. */
export interface PollVotes {
  /** Votes by option text. */
  totals: Record<string, number>;
  /** For the polls tab: votes in the order of the options; empty without votes. */
  vote_counts: number[];
}

/** A poll on the programme, where votes can be changed, or on the polls tab, where they are final. */
export interface Poll extends PollVotes {
  id: string;
  question: string;
  options: string[];
  on_programme: boolean;
  /** Title of the programme item that the poll is about; null for the whole event. */
  slot_title: string | null;
  choice: string | null;
  picks: number[];
  allow_multi_choice: boolean;
  ends_at: string | null;
  is_mine: boolean;
}

type NewPoll = Pick<Row<'event_polls'>, 'id' | 'event_id' | 'question'> & { options: string[] };

/** Merges changed votes into the polls. Returns null if a poll is unknown, so that the caller refetches. */
export function mergePollVotes<P extends PollVotes>(
  polls: Record<string, P>,
  changed: RowChanges<PollVotes>,
): Record<string, P> | null {
  const now = { ...polls };
  for (const [id, numbers] of Object.entries(changed)) {
    if (!numbers) delete now[id];
    else if (now[id]) now[id] = { ...now[id], ...numbers };
    else return null;
  }
  return now;
}

export const Polls = {
  /** Returns the polls by ID, newest first. */
  async read(eventId: string): Promise<Record<string, Poll> | undefined> {
    const polls = await callRead('Polls.read', () =>
      backendClient.rpc('event_poll_results', { p_event_id: eventId }),
    );
    return polls && Object.fromEntries((polls as unknown as Poll[]).map((poll) => [poll.id, poll]));
  },

  /** Votes in a programme poll; null removes the vote. The database only changes the caller's own vote. */
  choose: (pollId: string, userId: string, option: string | null) =>
    callStore('Polls.choose', () =>
      backendClient.rpc('cast_poll_vote', {
        p_poll_id: pollId,
        p_votes: option === null ? {} : { [option]: [userId] },
      }),
    ),

  /** Creates a programme poll, which all users may do. */
  askOnProgramme: (poll: NewPoll, userId: string, slot: ScheduleSlot | null) =>
    callStore('Polls.askOnProgramme', () =>
      insertOnce('event_polls', { ...poll, author_id: userId, schedule_slot: slot && { ...slot } }),
    ),

  /** Votes once in a poll of the polls tab. The result contains the new vote counts. */
  async cast(pollId: string, userId: string, picks: readonly number[]): Promise<WriteResult<number[]>> {
    const { data, ...result } = await callStore(
      'Polls.cast',
      () =>
        backendClient.rpc('cast_poll_vote', {
          p_poll_id: pollId,
          p_user_id: userId,
          p_option_ids: JSON.stringify(picks),
        }),
      { attempts: 1 },
    );
    return { ...result, data: (data as { counts: number[] } | undefined)?.counts };
  },

  /** Creates a poll on the polls tab, for the event's managers. */
  askOnTab: (poll: NewPoll & { allow_multi_choice: boolean }, userId: string) =>
    callStore('Polls.askOnTab', () => insertOnce('event_polls', { ...poll, created_by: userId })),

  /** Deletes a poll. Allowed for the poll's author and the event's managers. */
  remove: (pollId: string) => removeRow('Polls.remove', 'event_polls', { id: pollId }),
};
