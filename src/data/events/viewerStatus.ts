import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import type { RsvpStatus } from '../records';
import { readPendingCheckins } from './door/checkinQueue';

interface ViewerStatusFields {
  rsvp: RsvpStatus | null;
  /** The viewer's ticket tier, which determines the price. */
  tier: string | null;
  isVibed: boolean;
  isSaved: boolean;
  /** True also while the Touch Down is still queued. */
  isHere: boolean;
  hasReminder: boolean;
  userReaction: string | null;
  /** Number of followed people who are going. */
  crewCount: number;
  /** The viewer performs at the event. */
  performs: boolean;
  /** The viewer is a member of the event's team. */
  inTeam: boolean;
}

export interface ViewerStatusRow {
  eventId: string;
  hostId: string | null;
  isFollowing: boolean;
  status: ViewerStatusFields;
}

/** Returns the RSVP status; a cancelled RSVP counts as none. */
export function rsvpStatusOf([row]: { status: string | null }[]) {
  const status = row?.status as RsvpStatus | undefined;
  return status && status !== 'cancelled' ? status : null;
}

/** Returns the viewer's relation to these events and their hosts; undefined if the request fails. */
export async function readViewerStatuses(
  eventIds: string[],
  userId: string,
): Promise<ViewerStatusRow[] | undefined> {
  const [rows, pendingCheckins] = await Promise.all([
    callRead('readViewerStatuses', () => backendClient.rpc('own_marks', { p_event_ids: eventIds }), {
      attempts: 2,
    }),
    readPendingCheckins(userId),
  ]);
  return rows?.map((row) => ({
    eventId: row.event_id,
    hostId: row.host_id,
    isFollowing: row.follows_host,
    status: {
      rsvp: rsvpStatusOf([{ status: row.answer }]),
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
