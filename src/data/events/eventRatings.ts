import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';

export const EventRatings = {
  /** One to five stars and a word for the organiser, in place of what the person gave before. */
  submit: (eventId: string, userId: string, rating: number, review: string | null) =>
    callWrite(
      'EventRatings.submit',
      [
        () =>
          backendClient
            .from('event_ratings')
            .upsert(
              { event_id: eventId, user_id: userId, rating, review },
              { onConflict: 'event_id,user_id' },
            ),
      ],
      { attemptsPerTier: 3, baseMs: 400 },
    ),
};
