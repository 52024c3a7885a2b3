import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';

/** A visit, by Touch Down or through the door, as its event's organiser may know it: whoever hides has a made-up id. */
export interface TouchDown {
  event_id: string;
  user_id: string;
  checked_in_at: string;
  identity_mode?: string;
}

/** Events and people are listed once; a visit names their places there, the second, and its mode unless that was public. */
interface CompactTouchDowns {
  events: string[];
  people: string[];
  visits: [event: number, person: number, at: number, mode?: string][];
}

/** The newest 10,000 at the viewer's own events, the latest first; undefined when they could not be read. */
export async function readTouchDowns(): Promise<TouchDown[] | undefined> {
  const listed = (await callRead('readTouchDowns', () => backendClient.rpc('event_touchdowns'))) as
    | CompactTouchDowns
    | undefined;
  return listed?.visits.map(([event, person, at, mode]) => ({
    event_id: listed.events[event],
    user_id: listed.people[person],
    checked_in_at: new Date(at * 1000).toISOString(),
    identity_mode: mode,
  }));
}
