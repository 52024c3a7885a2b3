import { backendClient } from '../core/backend/backendClient';
import { callRead } from '../core/backend/requests';

/** Somebody who is going, as far as the viewer may know; people in hiding come under an alias. */
export interface GoingPerson {
  id: string;
  username: string | null;
  avatar_url: string | null;
  vibe_score: number | null;
  identity_mode: string | null;
}

/** The first who said so; undefined when they could not be read. */
export async function readGoingPeople(eventId: string, limit: number): Promise<GoingPerson[] | undefined> {
  const rows = await callRead('readGoing', () =>
    backendClient.rpc('event_attendees', { p_event_id: eventId, p_limit: limit }),
  );
  return rows?.map(({ profiles }) => profiles as unknown as GoingPerson);
}
