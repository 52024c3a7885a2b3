import { backendClient } from '../../core/backend/backendClient';
import { readWithRetry } from '../../core/backend/requests';
import type { RsvpStatus } from '../records';
import { readPendingCheckins } from './door/checkinQueue';

/** How a person stands to one event. */
interface ViewerEventStatus {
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

export interface ViewerStatus {
  eventId: string;
  hostId: string | null;
  isFollowing: boolean;
  marks: ViewerEventStatus;
}

/** What a person's own rows say; an answer taken back is none. */
export function rsvpStatusOf([row]: { status: string | null }[]) {
  const status = row?.status as RsvpStatus | undefined;
  return status && status !== 'cancelled' ? status : null;
}

/** How the viewer stands to these events, and to who invites; undefined when it could not be read. */
export async function readViewerStatuses(
  eventIds: string[],
  userId: string,
): Promise<ViewerStatus[] | undefined> {
  const [rows, pendingCheckins] = await Promise.all([
    readWithRetry('readStandings', () => backendClient.rpc('own_marks', { p_event_ids: eventIds })),
    readPendingCheckins(userId),
  ]);
  return rows?.map((row) => ({
    eventId: row.event_id,
    hostId: row.host_id,
    isFollowing: row.follows_host,
    marks: {
      answer: rsvpStatusOf([{ status: row.answer }]),
      tier: row.tier_id,
      isVibed: row.is_vibed,
      isSaved: row.is_saved,
      isHere: pendingCheckins.get(row.event_id) ?? row.is_here,
      hasReminder: row.has_reminder,
      userReaction: row.reaction_key,
      crewCount: row.crew_going,
      performs: row.performs,
      inTeam: row.in_team,
    },
  }));
}
