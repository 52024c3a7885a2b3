import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callWrite } from '../../../core/backend/requests';
import { hasRow } from '../../kit/hasRow';

/** A person at an event, as the viewer may see them. */
export interface PresentPerson {
  /** For people in ghost mode, a generated ID that stays the same during the event. */
  id: string;
  name: string | null;
  avatarUrl: string | null;
  isGhost: boolean;
  since: string;
  /** Rounded to about one kilometre. */
  lat: number | null;
  lon: number | null;
  city: string | null;
  interests: string[];
  /** The viewer gave this person a star at the event. */
  isStarred: boolean;
  /** Both gave each other a star. */
  isMatch: boolean;
}

/** Only the displayed columns, because an event may have 500 attendees. */
const PRESENCE_COLUMNS: string = `id:user_id, since:checked_in_at, identity_mode, lat, lon, isStarred:is_starred, isMatch:is_match,
  name:profiles->>username, avatarUrl:profiles->>avatar_url, city:profiles->>city, interests:profiles->interests,
  ownMode:profiles->>identity_mode`;

type PresenceRow = Omit<PresentPerson, 'isGhost' | 'interests'> & {
  identity_mode: string;
  ownMode: string;
  interests: string[] | null;
};

/**
 * Returns the people at the event, latest first. The database omits people whom the viewer may not see, for
 * example after a block.
 */
export async function readPresence(eventId: string): Promise<PresentPerson[] | undefined> {
  const rows = (await callRead('readPresence', () =>
    backendClient.rpc('event_presence', { p_event_id: eventId }).select(PRESENCE_COLUMNS),
  )) as PresenceRow[] | undefined;
  return rows?.map(({ identity_mode, ownMode, interests, ...person }) => ({
    ...person,
    isGhost: [identity_mode, ownMode].includes('ghost'),
    interests: interests ?? [],
  }));
}

/**
 * Returns whether the user's Touch Down has no position, in which case only friends are listed. Undefined if
 * the request fails.
 */
export const isTouchDownUnlocated = (event_id: string, user_id: string) =>
  hasRow('hasNoPosition', 'live_checkins', { event_id, user_id, is_located: false });

/** Gives a star at an event or on the path map. Repeated calls change nothing. */
export const giveStar = (from: string, to: string, eventId?: string) =>
  callWrite('giveStar', () =>
    backendClient.rpc('send_path_star', { p_from: from, p_to: to, p_event_id: eventId }),
  );

/** Opens a conversation between two people with mutual stars, without a message request. */
export const createDmRoom = (userA: string, userB: string) =>
  callWrite('createDmRoom', () => backendClient.rpc('create_dm_room', { p_user_a: userA, p_user_b: userB }));
