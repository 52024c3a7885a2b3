import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callWrite } from '../../../core/backend/requests';
import { hasRow } from '../../kit/hasRow';

/** Somebody who is at an event, as the viewer may know them. */
export interface PresentPerson {
  /** Of one who hides, an alias that lasts for the event. */
  id: string;
  name: string | null;
  avatarUrl: string | null;
  isGhost: boolean;
  since: string;
  /** To about a kilometre. */
  lat: number | null;
  lon: number | null;
  city: string | null;
  interests: string[];
  /** The viewer gave them a star here. */
  isStarred: boolean;
  /** And they gave the viewer one. */
  isMatch: boolean;
}

/** Of five hundred people, no more than is shown. */
const PRESENCE_COLUMNS: string = `id:user_id, since:checked_in_at, identity_mode, lat, lon, isStarred:is_starred, isMatch:is_match,
  name:profiles->>username, avatarUrl:profiles->>avatar_url, city:profiles->>city, interests:profiles->interests,
  ownMode:profiles->>identity_mode`;

type PresenceRow = Omit<PresentPerson, 'isGhost' | 'interests'> & {
  identity_mode: string;
  ownMode: string;
  interests: string[] | null;
};

const RETRY_OPTIONS = { attemptsPerTier: 2, baseMs: 300 };

/** Who is there now, the latest first; whoever hides never leaves the database. */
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

/** Whether the user's Touch Down has no position: then only friends are listed. Undefined when that could not be read. */
export const isTouchDownUnlocated = (event_id: string, user_id: string) =>
  hasRow('hasNoPosition', 'live_checkins', { event_id, user_id, is_located: false });

/** At an event, or on the path map. Given twice it stays one star. */
export const giveStar = (from: string, to: string, eventId?: string) =>
  callWrite(
    'giveStar',
    [() => backendClient.rpc('send_path_star', { p_from: from, p_to: to, p_event_id: eventId })],
    RETRY_OPTIONS,
  );

/** Two people who starred each other write to each other without asking first. */
export const createDmRoom = (userA: string, userB: string) =>
  callWrite(
    'openRoom',
    [() => backendClient.rpc('create_dm_room', { p_user_a: userA, p_user_b: userB })],
    RETRY_OPTIONS,
  );
