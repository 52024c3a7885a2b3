import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore } from '../../core/backend/requests';

export const EventRatings = {
  /** Returns the user's rating, or null. */
  read: (eventId: string, userId: string) =>
    callRead('EventRatings.read', () =>
      backendClient
        .from('event_ratings')
        .select('rating, review')
        .match({ event_id: eventId, user_id: userId })
        .maybeSingle(),
    ),

  /** Stores one to five stars and an optional review, replacing the user's earlier rating. */
  submit: (eventId: string, userId: string, rating: number, review: string | null) =>
    callStore('EventRatings.submit', () =>
      backendClient
        .from('event_ratings')
        .upsert({ event_id: eventId, user_id: userId, rating, review }, { onConflict: 'event_id,user_id' }),
    ),
};
