import { useEffect, useEffectEvent, useRef } from 'react';
import { soon } from '../core/withTimeout';
import { KeptTickets } from '../data/events/door/keptTickets';
import type { Event } from '../data/records';
import { eventStore, useFollows, useMarks } from '../eventkit/eventStore';
import { useLiveEvents } from '../eventkit/liveEvents';
import { readOwnMarks } from '../eventkit/reads';
import { useEventNews } from '../eventkit/useEventNews';
import { useAnswersElsewhere } from './useAnswersElsewhere';

/** When somebody comes back, all that listens asks anew within this time. */
const JOIN_MS = 1500;

/** What the viewer did with the event, and whether they follow who invites. */
export function useOwnStanding(event: Event, userId: string | null, isClosed: boolean) {
  const { id } = event;
  const marks = useMarks(id);
  const standing = {
    ...marks,
    // Nobody else reads as much, but for who may come or performs there.
    answer: marks.answer ?? (isClosed && event.has_ticket !== false ? 'going' : null),
    isFollowing: useFollows(event.author_id),
  };
  const read = async () => {
    if (!userId) return;
    if (await soon(readOwnMarks([id], userId))) return;
    // Without a connection the ticket that lies here says that they are going.
    const ticket = await KeptTickets.find(userId, id);
    if (ticket && !eventStore.marks(id).answer)
      eventStore.learnMarks(
        id,
        { answer: 'going', tier: ticket.rsvp.tier_id ?? null, performs: !!ticket.rsvp.performs },
        0,
      );
  };
  const onOpen = useEffectEvent(read);
  useEffect(() => void onOpen(), [id, userId, isClosed]);
  const due = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** One reading for all who ask for it at about the same time. */
  const renew = () => {
    due.current ??= setTimeout(() => {
      due.current = undefined;
      void read();
    }, JOIN_MS);
  };
  useLiveEvents({ onMissed: renew });
  useAnswersElsewhere(userId);
  // Whoever performs there pays nothing, for as long as they are on the line-up.
  useEventNews(id, 'tagged', renew);
  return { standing, read, renew };
}
