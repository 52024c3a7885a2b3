import { useEffect, useEffectEvent, useState } from 'react';
import { shortBreak } from '../core/backend/backAgain';
import { useMinute } from '../core/hooks/useMinute';
import { dateAt } from '../core/time/time';
import { capacityStatus } from '../data/events/door/capacityManager';
import { ticketFacts } from '../data/events/door/ownTickets';
import { isDoorOpen, isDoorShut, isOver, takesReminders } from '../data/events/eventHours';
import type { Event } from '../data/records';
import { isSportCategory } from '../data/sport/sportCategory';
import { whenBack } from '../device/network/connection';
import { useHere } from '../device/place/here';
import { share } from '../eventkit/deeds';
import { isCalledOff } from '../eventkit/isOff';
import { useEventRole } from '../eventkit/useEventRole';
import type { EventPart } from '../shell/doors';
import { useAuth } from '../shell/session/useAuth';
import type { EventSection, SectionLink } from '../shell/slots';
import { landing } from './landing';
import { useAnswers } from './useAnswers';
import { useFaces } from './useFaces';
import { useHeldAnswer } from './useHeldAnswer';
import { useLiveEvent } from './useLiveEvent';
import { useOwnStanding } from './useOwnStanding';
import { useViewed } from './useViewed';
import { openCrossedPaths, useVisit } from './useVisit';

/** Without a time of day an event counts from midnight. */
const startOf = ({ event_date, event_time }: Event) =>
  event_date ? dateAt(event_date, event_time || '00:00') : null;

/** Everything the page of one event knows and does. */
export function useEventPage(given: Event, about?: EventPart) {
  const { user, profile } = useAuth();
  const userId = user?.id ?? null;
  const live = useLiveEvent(given);
  const here = live.event.here_count ?? 0;
  const rights = useEventRole(live.event.id, userId, live.event.author_id);
  /** Held back, it shows its guests no more than their ticket. */
  const isClosed = !!live.event.auto_hidden && !rights.hasRole && profile?.role !== 'admin';
  const event = isClosed ? ticketFacts(live.event) : live.event;
  const own = useOwnStanding(live.event, userId, isClosed);
  const { standing } = own;
  // The live feed may have held while nothing could be read.
  const onBack = useEffectEvent(() => {
    void live.reload();
    own.renew();
  });
  useEffect(() => {
    const ends = [whenBack(() => onBack()), shortBreak.watch(() => onBack())];
    return () => {
      for (const end of ends) end();
    };
  }, []);
  const { faces, read: readFaces } = useFaces(event, userId, own.renew);
  useViewed(event, userId);

  const [linked, setLinked] = useState<SectionLink>();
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
    about,
    linked,
    openSection: (key, options) => setLinked({ key, ...options }),
  };

  const isCancelled = event.status === 'cancelled' || event.status === 'deleted';
  /** An organiser comes without being asked, and nobody to what is over, nor anew to what is held back. */
  const canAnswer =
    !rights.isOrganiser && !isCancelled && !isPast && (!isClosed || standing.answer === 'going');
  const landed = landing(event, useHere(), now);
  const isScanning = section.isDoorOpen && rights.canScan && !isCalledOff(event);
  const isLanding =
    canAnswer && !isScanning && landed === 'here' && standing.answer === 'going' && !standing.isHere;
  /** The queue may be longer than the night was said to be. */
  const holdsTicket =
    standing.answer === 'going' && !rights.isOrganiser && !isCancelled && !isDoorShut(event, now);

  return {
    ...section,
    section,
    spotsLeft,
    start,
    mayRemind: takesReminders(event, now),
    isCancelled,
    isClosed,
    canAnswer,
    holdsTicket,
    /** Whether there is a Touch Down to make, */
    landing: landed,
    /** and whether it is the next thing to do: for who is going. */
    isLanding,
    /** The viewer lets guests in, and the door is open. */
    isScanning,
    /** The viewer's own RSVP stands beside the next step. */
    hasSecondStep: isLanding || (isScanning && (canAnswer || holdsTicket)),
    standing,
    held: useHeldAnswer(event.id, userId),
    /** Null while they are read. */
    faces,
    ...useAnswers(event, userId, () => void readFaces()),
    visit: useVisit(event, userId, openCrossedPaths),
    share: () => void share(event, here),
    refresh: () => Promise.all([live.reload(), own.read(), readFaces(), rights.reload()]),
  };
}

export type EventPage = ReturnType<typeof useEventPage>;
export type OfPage = { page: EventPage };
