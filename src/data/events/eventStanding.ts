import { backendClient } from '../../core/backend/backendClient';
import { readTwice } from '../../core/backend/requests';
import type { RsvpStatus } from '../records';
import { waitingCheckins } from './door/checkinQueue';

/** How a person stands to one event. */
interface EventStanding {
  answer: RsvpStatus | null;
  /** In which they hold a place: what it costs them. */
  tier: string | null;
  isVibed: boolean;
  isSaved: boolean;
  /** Also while the Touch Down still waits to be sent. */
  isHere: boolean;
  hasReminder: boolean;
  userReaction: string | null;
  /** How many of the people they follow are going. */
  crewCount: number;
  /** They are among its guests and line-up. */
  performs: boolean;
  /** They help to run it. */
  inTeam: boolean;
}

export interface Standing {
  eventId: string;
  hostId: string | null;
  isFollowing: boolean;
  marks: EventStanding;
}

/** What a person's own rows say; an answer taken back is none. */
export function answerOf([row]: { status: string | null }[]) {
  const answer = row?.status as RsvpStatus | undefined;
  return answer && answer !== 'cancelled' ? answer : null;
}

/** How the viewer stands to these events, and to who invites; undefined when it could not be read. */
export async function readStandings(eventIds: string[], userId: string): Promise<Standing[] | undefined> {
  const [rows, waiting] = await Promise.all([
    readTwice('readStandings', () => backendClient.rpc('own_marks', { p_event_ids: eventIds })),
    waitingCheckins(userId),
  ]);
  return rows?.map((row) => ({
    eventId: row.event_id,
    hostId: row.host_id,
    isFollowing: row.follows_host,
    marks: {
      answer: answerOf([{ status: row.answer }]),
      tier: row.tier_id,
      isVibed: row.is_vibed,
      isSaved: row.is_saved,
      isHere: waiting.get(row.event_id) ?? row.is_here,
      hasReminder: row.has_reminder,
      userReaction: row.reaction_key,
      crewCount: row.crew_going,
      performs: row.performs,
      inTeam: row.in_team,
    },
  }));
}
