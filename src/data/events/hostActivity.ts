import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import type { PersonCard } from '../people/personCard';

export type DeedKind = 'vibe' | 'rsvp' | 'echo' | 'rating' | 'follow';

/** What somebody did at an event of the signed-in person, or that they follow them. */
export interface HostDeed {
  id: string;
  kind: DeedKind;
  created_at: string;
  /** Of the event. */
  title: string | null;
  /** Guests by name, else by name or alias. */
  person: PersonCard | null;
  /** The answer, the Echo's beginning, or the review's. */
  words: string | null;
  rating: number | null;
}

interface Asked {
  /** All own events and the followers, when left out. */
  eventId?: string;
  kind?: DeedKind;
  size?: number;
  after?: HostDeed;
}

const HOUR = 3_600_000;
const MOST_NEW = 100;
export const isNewDeed = ({ created_at }: Pick<HostDeed, 'created_at'>, now = Date.now()) =>
  now - Date.parse(created_at) < HOUR;

export const HostActivity = {
  /** The newest first; undefined when it could not be read. */
  read: ({ eventId, kind, size = 50, after }: Asked = {}) =>
    callRead('HostActivity.read', () =>
      backendClient.rpc('host_activity', {
        p_event_id: eventId,
        p_kind: kind,
        p_before: after?.created_at,
        p_after: after?.id,
        p_limit: size,
      }),
    ) as Promise<HostDeed[] | undefined>,

  /** "2 new in last hour", or nothing; undefined when it could not be read. */
  async readNew() {
    const newest = await HostActivity.read({ size: MOST_NEW });
    const count = newest?.filter((deed) => isNewDeed(deed)).length;
    return count && `${count < MOST_NEW ? count : `${MOST_NEW - 1}+`} new in last hour`;
  },
};
