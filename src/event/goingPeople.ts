import { backendClient } from '../core/backend/backendClient';
import { callRead } from '../core/backend/requests';

/** A person who is going, as visible to the viewer. Users in ghost mode have an alias. */
export interface GoingPerson {
  id: string;
  username: string | null;
  avatar_url: string | null;
  vibe_score: number | null;
  identity_mode: string | null;
}

/** Reads the first people who are going. Returns undefined if the request fails. */
export async function readGoingPeople(eventId: string, limit: number): Promise<GoingPerson[] | undefined> {
  const rows = await callRead('readGoingPeople', () =>
    backendClient.rpc('event_attendees', { p_event_id: eventId, p_limit: limit }),
  );
  return rows?.map(({ profiles }) => profiles as unknown as GoingPerson);
}
