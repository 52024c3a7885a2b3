import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import type { PersonCard } from '../people/personCard';

export type HostActivityType = 'vibe' | 'rsvp' | 'echo' | 'rating' | 'follow';

/** What somebody did at an event of the signed-in person, or that they follow them. */
export interface HostActivityItem {
  id: string;
  kind: HostActivityType;
  created_at: string;
  /** Of the event. */
  title: string | null;
  /** Guests by name, else by name or alias. */
  person: PersonCard | null;
  /** The answer, the Echo's beginning, or the review's. */
  words: string | null;
  rating: number | null;
}

interface HostActivityRequest {
  /** All own events and the followers, when left out. */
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
  /** The newest first; undefined when it could not be read. */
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

  /** "2 new in last hour", or nothing; undefined when it could not be read. */
  async readNew() {
    const newest = await HostActivity.read({ size: MAX_RECENT });
    const count = newest?.filter((item) => isRecentActivity(item)).length;
    return count && `${count < MAX_RECENT ? count : `${MAX_RECENT - 1}+`} new in last hour`;
  },
};
