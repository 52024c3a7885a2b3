import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { storeWithReason } from '../kit/refusal';

export const EventRatings = {
  /** What the person gave before; null when nothing. */
  read: (eventId: string, userId: string) =>
    callRead('EventRatings.read', () =>
      backendClient
        .from('event_ratings')
        .select('rating, review')
        .match({ event_id: eventId, user_id: userId })
        .maybeSingle(),
    ),

  /** One to five stars and a word for the organiser, in place of what the person gave before. */
  submit: (eventId: string, userId: string, rating: number, review: string | null) =>
    storeWithReason(
      'EventRatings.submit',
      () =>
        backendClient
          .from('event_ratings')
          .upsert({ event_id: eventId, user_id: userId, rating, review }, { onConflict: 'event_id,user_id' }),
      { attemptsPerTier: 3, baseMs: 400 },
    ),
};
