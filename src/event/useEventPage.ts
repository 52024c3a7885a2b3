import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { shortBreak } from '../core/backend/backAgain';
import { track } from '../core/backend/usage';
import { useLatest } from '../core/hooks/useLatest';
import { useMinute } from '../core/hooks/useMinute';
import { dateAt } from '../core/time/time';
import { soon } from '../core/withTimeout';
import { capacityStatus } from '../data/events/capacityManager';
import { patienceAmong } from '../data/events/eventNews';
import { recordEventView } from '../data/events/eventViews';
import { KeptTickets } from '../data/events/keptTickets';
import { ticketFacts } from '../data/events/ownTickets';
import { isDoorOpen, isDoorShut, isOver } from '../data/events/whyClosed';
import type { Event } from '../data/records';
import { isSportCategory } from '../data/sport/sportCategory';
import { whenBack } from '../device/connection';
import { useHere } from '../device/here';
import { share } from '../eventkit/deeds';
import { eventStore, useFollows, useMarks } from '../eventkit/eventStore';
import { useLiveEvents } from '../eventkit/liveEvents';
import { readOwnMarks } from '../eventkit/reads';
import { useEventNews } from '../eventkit/useEventNews';
import { useEventRole } from '../eventkit/useEventRole';
import { useAuth } from '../shell/session/useAuth';
import type { EventSection } from '../shell/slots';
import { type Guest, readGoing } from './going';
import { landing } from './landing';
import { useAnswers } from './useAnswers';
import { useAnswersElsewhere } from './useAnswersElsewhere';
import { useHeldAnswer } from './useHeldAnswer';
import { useLiveEvent } from './useLiveEvent';
import { openCrossedPaths, useVisit } from './useVisit';

const FACES = 7;
/** When somebody comes back, all that listens asks anew within this time. */
const JOIN_MS = 1500;

/** Without a time of day an event counts from midnight. */
const startOf = ({ event_date, event_time }: Event) =>
  event_date ? dateAt(event_date, event_time || '00:00') : null;

/** Everything the page of one event knows and does. */
export function useEventPage(given: Event) {
  const { user, profile } = useAuth();
  const userId = user?.id ?? null;
  const live = useLiveEvent(given, userId);
  const { here } = live;
  const rights = useEventRole(live.event.id, userId, live.event.author_id);
  /** Held back, it shows its guests no more than their ticket. */
  const isClosed = !!live.event.auto_hidden && !rights.hasRole && profile?.role !== 'admin';
  const event = isClosed ? ticketFacts(live.event) : live.event;
  const marks = useMarks(event.id);
  const standing = {
    ...marks,
    // Nobody else reads as much, but for who may come or performs there.
    answer: marks.answer ?? (isClosed && live.event.has_ticket !== false ? 'going' : null),
    isFollowing: useFollows(live.event.author_id),
  };
  const readStanding = async () => {
    if (!userId) return;
    if (await soon(readOwnMarks([event.id], userId))) return;
    // Without a connection the ticket that lies here says that they are going.
    const ticket = await KeptTickets.find(userId, event.id);
    if (ticket && !eventStore.marks(event.id).answer)
      eventStore.learnMarks(
        event.id,
        { answer: 'going', tier: ticket.rsvp.tier_id ?? null, performs: !!ticket.rsvp.performs },
        0,
      );
  };
  const onStanding = useEffectEvent(readStanding);
  useEffect(() => void onStanding(), [event.id, userId, isClosed]);
  const due = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** One reading for all who ask for it at about the same time. */
  const renewStanding = () => {
    due.current ??= setTimeout(() => {
      due.current = undefined;
      void readStanding();
    }, JOIN_MS);
  };
  useLiveEvents({ onMissed: renewStanding });
  // The live feed may have held while nothing could be read.
  const onBack = useEffectEvent(() => {
    void live.reload();
    renewStanding();
  });
  useEffect(() => {
    const ends = [whenBack(() => onBack()), shortBreak.watch(() => onBack())];
    return () => {
      for (const end of ends) end();
    };
  }, []);
  useAnswersElsewhere(userId);

  const [faces, setFaces] = useState<Guest[] | null>(null);
  const startFaces = useLatest();
  const readFaces = async () => {
    const isLatest = startFaces();
    // Without an account one learns how many they are.
    const read = userId ? await readGoing(event.id, FACES) : [];
    if (read && isLatest()) setFaces(read);
  };
  const onViewer = useEffectEvent(readFaces);
  useEffect(() => void onViewer(), [event.id, userId]);
  /** Some of them may be people whom the viewer follows. */
  const readGuests = () => {
    void readFaces();
    renewStanding();
  };
  const readMissing = (going: number) => {
    // Among the first few everybody is seen; in a crowd one more changes only the number.
    if (!faces || going === faces.length || Math.min(going, faces.length) >= FACES) return;
    readGuests();
  };
  const onGuests = useEffectEvent(readMissing);
  const isRead = faces !== null;
  useEffect(() => onGuests(event.going), [event.going, isRead]);
  // Whoever books a tier here is counted before they are stored.
  useEventNews(event.id, 'places', () => readMissing(event.going));
  // One of them hides, or shows again.
  useEventNews(event.id, 'guests', readGuests, undefined, () => patienceAmong(event.going));
  // Whoever performs there pays nothing, for as long as they are on the line-up.
  useEventNews(event.id, 'tagged', renewStanding);

  const viewed = useRef('');
  const onOpened = useEffectEvent(() => {
    track('event_view', { eventId: event.id, category: event.category });
    if (userId) recordEventView(event.id, 0, true);
  });
  useEffect(() => {
    // Coming back to the page is no other view.
    if (viewed.current === event.id) return;
    viewed.current = event.id;
    onOpened();
  }, [event.id]);

  const start = startOf(event);
  // It may begin and end while somebody reads about it.
  const now = useMinute();
  const hasStarted = start !== null && start <= now;
  const isPast = isOver(event, now);

  const { capacity = 0, isSoldOut, spotsLeft } = capacityStatus(event);
  const section: EventSection = {
    event,
    userId,
    rights,
    here,
    capacity,
    isSoldOut,
    hasStarted,
    isOver: isPast,
    isDoorOpen: isDoorOpen(event, now),
    isSport: isSportCategory(event.category),
    isHere: standing.isHere,
  };

  const isCancelled = event.status === 'cancelled' || event.status === 'deleted';
  /** An organiser comes without being asked, and nobody to what is over, nor anew to what is held back. */
  const canAnswer =
    !rights.isOrganiser && !isCancelled && !isPast && (!isClosed || standing.answer === 'going');
  const landed = landing(event, useHere(), now);

  return {
    ...section,
    section,
    spotsLeft,
    start,
    isCancelled,
    isClosed,
    canAnswer,
    /** The queue may be longer than the night was said to be. */
    holdsTicket:
      standing.answer === 'going' && !rights.isOrganiser && !isCancelled && !isDoorShut(event, now),
    /** Whether there is a Touch Down to make, */
    landing: landed,
    /** and whether it is the next thing to do: for who is going. */
    isLanding: canAnswer && landed === 'here' && standing.answer === 'going' && !standing.isHere,
    standing,
    held: useHeldAnswer(event.id, userId),
    /** Null while they are read. */
    faces,
    ...useAnswers(event, userId, () => void readFaces()),
    visit: useVisit(event, userId, openCrossedPaths),
    share: () => void share(event, here),
    refresh: () => Promise.all([live.reload(), readStanding(), readFaces()]),
  };
}

export type EventPage = ReturnType<typeof useEventPage>;
export type OfPage = { page: EventPage };
