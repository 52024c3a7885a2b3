import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callWrite } from '../../../core/backend/requests';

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

/** Why a user sees only friends among the visitors of an event. */
export type HiddenNamesReason = 'incognito' | 'newcomer' | 'unlocated' | 'absent';

/**
 * Returns why the user sees only friends among the visitors of an event, or of events in general; null if
 * they see everybody, undefined if the request fails.
 */
export const readHiddenNamesReason = (eventId?: string) =>
  callRead('readHiddenNamesReason', () =>
    backendClient.rpc('hidden_names_reason', { p_event_id: eventId }),
  ) as Promise<HiddenNamesReason | null | undefined>;

/** Gives a star at an event or on the path map. Repeated calls change nothing. */
export const giveStar = (from: string, to: string, eventId?: string) =>
  callWrite('giveStar', () =>
    backendClient.rpc('send_path_star', { p_from: from, p_to: to, p_event_id: eventId }),
  );

/** Opens a conversation between two people with mutual stars, without a message request. */
export const createDmRoom = (userA: string, userB: string) =>
  callWrite('createDmRoom', () => backendClient.rpc('create_dm_room', { p_user_a: userA, p_user_b: userB }));
