import { useRowFeed } from '../../core/backend/useRowFeed';
import { CalendarManager, type OwnAnswer } from '../../data/events/feeds/calendarManager';
import { ownRowFeeds } from '../../data/kit/ownRowFeeds';
import { useRead } from '../../data/kit/useRead';
import { eventStore } from '../../eventkit/eventStore';

const NONE: OwnAnswer[] = [];

/** Where the signed-in person is going or may be, also after they answer or withdraw on another device. */
export function useOwnAnswers(userId: string | null) {
  const { value, ...read } = useRead(userId ?? '', async () => {
    if (!userId) return NONE;
    const askedAt = Date.now();
    const answers = await CalendarManager.fetchAnswered(userId);
    for (const { answer, event } of answers ?? []) {
      eventStore.learn([event], askedAt);
      eventStore.learnMarks(event.id, { answer }, askedAt);
    }
    return answers;
  });
  useRowFeed(userId && `own_answers_${userId}`, ownRowFeeds('event_rsvps', userId), {
    reload: read.reload,
    resubscribe: true,
  });
  return { ...read, answers: value ?? NONE };
}
