import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callWrite } from '../../../core/backend/requests';
import { invalidate } from '../../kit/invalidate';

/** The line of those who take any place of the event; each other one is named by its tier. */
export const ANY_TIER = '';

export interface EventSeats {
  /** Places taken, by tier. */
  taken: Record<string, number>;
  /** People waiting, by line. */
  waiting: Record<string, number>;
  /** Where the viewer holds a place, */
  own_tier: string | null;
  /** and the line in which they wait. */
  own_line: string | null;
  /** To the event's author: new members who wait because half of the free places are kept from them. */
  strangers?: number;
}

const RETRY_OPTIONS = { attemptsPerTier: 2, baseMs: 300 };

/** Undefined when they could not be read. */
export const readEventSeats = (eventId: string) =>
  callRead('readEventPlaces', () => backendClient.rpc('event_places', { p_event_id: eventId })) as Promise<
    EventSeats | undefined
  >;

export const Waitlist = {
  /** For the event's author: new members take all of its places, not half of those that are free. */
  welcomeNewcomers: (eventId: string) =>
    callWrite('Waitlist.welcomeNewcomers', () =>
      backendClient.from('events').update({ welcomes_newcomers: true }).eq('id', eventId).select('id'),
    ),

  /** Who waits in another line leaves that one. */
  async join(eventId: string, userId: string, waitlistKey: string): Promise<boolean> {
    const entry = { event_id: eventId, user_id: userId, tier_id: waitlistKey || null };
    const isStored = await callWrite(
      'Waitlist.join',
      [
        () =>
          backendClient
            .from('event_waitlist')
            .upsert(entry, { onConflict: 'event_id,user_id', ignoreDuplicates: true }),
      ],
      { ...RETRY_OPTIONS, throwsRefusal: true },
    );
    invalidate('waitlist', { eventId });
    return isStored;
  },

  async leave(eventId: string, userId: string): Promise<boolean> {
    const match = { event_id: eventId, user_id: userId };
    const left = await callWrite(
      'Waitlist.leave',
      [() => backendClient.from('event_waitlist').delete().match(match)],
      RETRY_OPTIONS,
    );
    invalidate('waitlist', { eventId });
    return left;
  },
};
