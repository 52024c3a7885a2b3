import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import type { PersonCard } from '../people/personCard';

export type HostActivityType = 'vibe' | 'rsvp' | 'echo' | 'rating' | 'follow';

/** Activity at the signed-in user's events, or a new follower. */
export interface HostActivityItem {
  id: string;
  kind: HostActivityType;
  created_at: string;
  /** Title of the event. */
  title: string | null;
  /**
   * RSVPs always show the name, as on the guest list. Other activity of people without a public name shows an
   * alias.
   */
  person: PersonCard | null;
  /** RSVP status, or the beginning of the Echo or review. */
  words: string | null;
  rating: number | null;
}

interface HostActivityRequest {
  /** Without it, all own events and new followers are included. */
  eventId?: string;
  kind?: HostActivityType;
  size?: number;
  after?: HostActivityItem;
}

const HOUR_MS = 3_600_000;
const MAX_RECENT = 100;
export const isRecentActivity = ({ created_at }: Pick<HostActivityItem, 'created_at'>, now = Date.now()) =>
  now - Date.parse(created_at) < HOUR_MS;

export const HostActivity = {
  /** Returns the activity, newest first; undefined if the request fails. */
  read: ({ eventId, kind, size = 50, after }: HostActivityRequest = {}) =>
    callRead('HostActivity.read', () =>
      backendClient.rpc('host_activity', {
        p_event_id: eventId,
        p_kind: kind,
        p_before: after?.created_at,
        p_after: after?.id,
        p_limit: size,
      }),
    ) as Promise<HostActivityItem[] | undefined>,

  /** Returns "2 new in last hour", or 0 without new activity; undefined if the request fails. */
  async readNew() {
    const newest = await HostActivity.read({ size: MAX_RECENT });
    const count = newest?.filter((item) => isRecentActivity(item)).length;
    return count && `${count < MAX_RECENT ? count : `${MAX_RECENT - 1}+`} new in last hour`;
  },
};
