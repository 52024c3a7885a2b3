import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { storage } from '../../core/store/storage';
import type { RsvpStatus } from '../records';
import { readCheckinQueue } from './checkinQueue';

/** How a person stands to one event. */
export interface EventStanding {
  answer: RsvpStatus | null;
  isVibed: boolean;
  isFollowing: boolean;
  /** Also while the Touch Down still waits to be sent. */
  isHere: boolean;
  hasReminder: boolean;
}

const COLUMNS =
  'event_rsvps(status), event_vibes(id), live_checkins(id), event_reminders(id), profiles(follows!follows_following_id_fkey(id))';

/** What a person's own rows say; an answer taken back is none. */
export function answerOf([row]: { status: string | null }[]) {
  const answer = row?.status as RsvpStatus | undefined;
  return answer && answer !== 'cancelled' ? answer : null;
}

/** All of it in one request; undefined when it could not be read. */
export async function readEventStanding(eventId: string, userId: string): Promise<EventStanding | undefined> {
  const [row, waiting] = await Promise.all([
    callRead('readEventStanding', () =>
      backendClient
        .from('events')
        .select(COLUMNS)
        .eq('id', eventId)
        .eq('event_rsvps.user_id', userId)
        .eq('event_vibes.user_id', userId)
        .eq('live_checkins.user_id', userId)
        .eq('event_reminders.user_id', userId)
        .eq('profiles.follows.follower_id', userId)
        .maybeSingle(),
    ),
    readCheckinQueue(storage),
  ]);
  if (!row) return undefined;
  return {
    answer: answerOf(row.event_rsvps),
    isVibed: row.event_vibes.length > 0,
    isFollowing: !!row.profiles?.follows.length,
    isHere:
      row.live_checkins.length > 0 ||
      waiting.some((entry) => entry.eventId === eventId && entry.userId === userId),
    hasReminder: row.event_reminders.length > 0,
  };
}
