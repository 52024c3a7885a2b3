import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';

/**
 * A visit, by Touch Down or door check-in, as the event's organiser sees it. Guests whose name the organiser
 * may not see have a generated ID.
 */
export interface TouchDown {
  event_id: string;
  user_id: string;
  checked_in_at: string;
  identity_mode?: string;
}

/**
 * Compact response: visits refer to events and people by index. The time is in seconds; `mode` is omitted if
 * it is public.
 */
interface CompactTouchDowns {
  events: string[];
  people: string[];
  visits: [event: number, person: number, at: number, mode?: string][];
}

/** Returns the newest 10,000 visits to the viewer's own events; undefined if the request fails. */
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
