import { useEffect } from 'react';
import { renewEventNews } from '../data/events/eventNews';
import { answerOf } from '../data/events/eventStanding';
import { ownAnswers } from '../data/events/ownAnswers';
import { eventStore } from '../eventkit/eventStore';

/** What the viewer answers on another device holds here too, from the same moment on. */
export function useAnswersElsewhere(userId: string | null) {
  useEffect(() => {
    if (!userId) return;
    return ownAnswers.watch(userId, {
      onRow({ event_id, status = null, tier_id = null }) {
        if (!event_id) return;
        const known = eventStore.marks(event_id);
        const answer = answerOf([{ status }]);
        // One's own tap has been shown already.
        if (known.answer === answer && known.tier === tier_id) return;
        eventStore.learnMarks(event_id, { answer, tier: tier_id }, Date.now());
        renewEventNews(event_id, 'places');
      },
    });
  }, [userId]);
}
