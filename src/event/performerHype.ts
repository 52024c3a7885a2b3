import { backendClient } from '../core/backend/backendClient';
import { callRead, callStore } from '../core/backend/requests';
import type { TalentEngine } from '../data/sport/talentEngine';

/** A person who performs, plays or judges at an event. */
export type EventGuest = NonNullable<Awaited<ReturnType<typeof TalentEngine.getEventGuests>>>[number];

export interface PerformerHype {
  count: number;
  mine: boolean;
}

/**
 * Reads the likes of an event's performers, players and judges, by guest id. Returns undefined if the request
 * fails.
 */
export async function readPerformerHypes(
  eventId: string,
  userId: string | null,
): Promise<Record<string, PerformerHype> | undefined> {
  const rows = await callRead('readGuestHypes', () =>
    backendClient
      .from('event_guests')
      .select(`id, like_count${userId ? ', event_guest_likes(id)' : ''}`)
      .eq('event_id', eventId),
  );
  const likeCounts = rows as unknown as
    | { id: string; like_count: number; event_guest_likes?: unknown[] }[]
    | undefined;
  return (
    likeCounts &&
    Object.fromEntries(
      likeCounts.map(({ id, like_count, event_guest_likes: ownLikes }) => [
        id,
        { count: like_count, mine: !!ownLikes?.length },
      ]),
    )
  );
}

export const setPerformerHype = (eventId: string, guestId: string, userId: string, isHyped: boolean) =>
  callStore('setGuestHype', () =>
    isHyped
      ? backendClient
          .from('event_guest_likes')
          .upsert(
            { guest_id: guestId, user_id: userId, event_id: eventId },
            { onConflict: 'guest_id,user_id', ignoreDuplicates: true },
          )
      : backendClient.from('event_guest_likes').delete().match({ guest_id: guestId, user_id: userId }),
  );
