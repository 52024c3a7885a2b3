import { backendClient } from '../../../core/backend/backendClient';
import { callRead, writeWithRetry } from '../../../core/backend/requests';
import { withRetry } from '../../../core/backend/resilient';
import { dataOrThrow } from '../../kit/dataOrThrow';
import { insertOnce } from '../../kit/insertOnce';
import { removeRow } from '../../kit/removeRow';
import type { Row, ScheduleSlot } from '../../records';
import type { RowChanges } from '../eventBroadcasts';

/** What a vote changes. */
export interface PollVotes {
  /** By the option's text. */
  totals: Record<string, number>;
  /** On the polls tab, in the order of the options; empty without votes. */
  vote_counts: number[];
}

/** A question to the crowd, in one place: on the programme one may choose again, on the polls tab one votes once. */
export interface Poll extends PollVotes {
  id: string;
  question: string;
  options: string[];
  on_programme: boolean;
  /** Of the part of the programme it is about; null for the event as a whole. */
  slot_title: string | null;
  choice: string | null;
  picks: number[];
  allow_multi_choice: boolean;
  ends_at: string | null;
  is_mine: boolean;
}

type NewPoll = Pick<Row<'event_polls'>, 'id' | 'event_id' | 'question'> & { options: string[] };

/** Null where a poll is among them that the page hasn't read. */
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
  /** The newest first, by id. */
  async at(eventId: string): Promise<Record<string, Poll> | undefined> {
    const polls = await callRead('Polls.at', () =>
      backendClient.rpc('event_poll_results', { p_event_id: eventId }),
    );
    return polls && Object.fromEntries((polls as unknown as Poll[]).map((poll) => [poll.id, poll]));
  },

  /** On the programme: null takes the choice back. The database knows the voter, and leaves all other votes alone. */
  choose: (pollId: string, userId: string, option: string | null) =>
    writeWithRetry(
      'Polls.choose',
      () =>
        backendClient.rpc('cast_poll_vote', {
          p_poll_id: pollId,
          p_votes: option === null ? {} : { [option]: [userId] },
        }),
      { throwsRefusal: true, hasDeadline: true },
    ),

  /** Anybody asks on the programme. */
  askOnProgramme: (poll: NewPoll, userId: string, slot: ScheduleSlot | null) =>
    writeWithRetry(
      'Polls.askOnProgramme',
      () => insertOnce('event_polls', { ...poll, author_id: userId, schedule_slot: slot && { ...slot } }),
      { throwsRefusal: true },
    ),

  /** On the polls tab, once: raises the backend's error, and answers how many chose each option by now. */
  async cast(pollId: string, userId: string, picks: readonly number[]): Promise<number[]> {
    const response = await dataOrThrow(
      backendClient.rpc('cast_poll_vote', {
        p_poll_id: pollId,
        p_user_id: userId,
        p_option_ids: JSON.stringify(picks),
      }),
    );
    return (response as { counts: number[] }).counts;
  },

  /** The event's managers ask on the polls tab. Raises the backend's error. */
  async askOnTab(poll: NewPoll & { allow_multi_choice: boolean }, userId: string): Promise<void> {
    const row = { ...poll, created_by: userId };
    const { error } = await withRetry(() => insertOnce('event_polls', row), { maxAttempts: 2 });
    if (error) throw error;
  },

  /** Its maker and the event's managers may. */
  remove: (pollId: string) => removeRow('Polls.remove', 'event_polls', { id: pollId }),
};
