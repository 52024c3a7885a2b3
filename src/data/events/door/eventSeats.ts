import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callStore, callWrite } from '../../../core/backend/requests';
import { invalidate } from '../../kit/invalidate';

/** Waitlist key for guests who accept any tier. The other waitlists use the tier ID. */
export const ANY_TIER = '';

export interface EventSeats {
  /** Taken seats by tier ID. */
  taken: Record<string, number>;
  /** Waiting people by waitlist key. */
  waiting: Record<string, number>;
  /** The viewer's tier, if they have a seat. */
  own_tier: string | null;
  /** The viewer's waitlist key, if they are waiting. */
  own_line: string | null;
  /**
   * Number of people who only wait because half of the free seats are reserved for known members. Visible to
   * the event's author only.
   */
  strangers?: number;
}

/** Returns the event's taken seats and waitlists; undefined if the request fails. */
export const readEventSeats = (eventId: string) =>
  callRead('readEventSeats', () => backendClient.rpc('event_places', { p_event_id: eventId })) as Promise<
    EventSeats | undefined
  >;

export const Waitlist = {
  /** Lets new members take all free seats instead of half of them. For the event's author only. */
  welcomeNewcomers: (eventId: string) =>
    callWrite(
      'Waitlist.welcomeNewcomers',
      () => backendClient.from('events').update({ welcomes_newcomers: true }).eq('id', eventId).select('id'),
      { attempts: 1 },
    ),

  /** Joins a waitlist and leaves any other one of the event. */
  async join(eventId: string, userId: string, waitlistKey: string) {
    const entry = { event_id: eventId, user_id: userId, tier_id: waitlistKey || null };
    const result = await callStore('Waitlist.join', () =>
      backendClient
        .from('event_waitlist')
        .upsert(entry, { onConflict: 'event_id,user_id', ignoreDuplicates: true }),
    );
    invalidate('waitlist', { eventId });
    return result;
  },

  async leave(eventId: string, userId: string): Promise<boolean> {
    const match = { event_id: eventId, user_id: userId };
    const left = await callWrite('Waitlist.leave', () =>
      backendClient.from('event_waitlist').delete().match(match),
    );
    invalidate('waitlist', { eventId });
    return left;
  },
};
