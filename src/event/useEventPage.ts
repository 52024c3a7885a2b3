import { useEffect, useEffectEvent, useState } from 'react';
import { requestsRecovered } from '../core/backend/connectionSignals';
import { useMinute } from '../core/hooks/useMinute';
import { instantAt } from '../core/time/time';
import { capacityStatusOf } from '../data/events/door/capacityManager';
import { ticketEventOf } from '../data/events/door/ownTickets';
import { canSetReminder, isDoorClosed, isDoorOpen, isOver } from '../data/events/eventHours';
import type { Event } from '../data/records';
import { isSportCategory } from '../data/sport/sportCategory';
import { onReconnect } from '../device/network/connection';
import { useLastPosition } from '../device/place/lastPosition';
import { shareEvent } from '../eventkit/eventActions';
import { isCalledOff } from '../eventkit/eventAvailability';
import { useEventRole } from '../eventkit/useEventRole';
import type { TargetSection } from '../shell/screens';
import { useAuth } from '../shell/session/useAuth';
import type { EventSlotProps, SectionLink } from '../shell/slots';
import { touchDownAvailability } from './touchDownAvailability';
import { useGoingFaces } from './useGoingFaces';
import { useLiveEvent } from './useLiveEvent';
import { useRecordView } from './useRecordView';
import { useRsvpActions } from './useRsvpActions';
import { useUnsentRsvp } from './useUnsentRsvp';
import { useViewerStatus } from './useViewerStatus';
import { openCrossedPaths, useVisitActions } from './useVisitActions';

/** Without a start time, events start at midnight. */
const startTimeOf = ({ event_date, event_time }: Event) =>
  event_date ? instantAt(event_date, event_time || '00:00') : null;

/** Provides all data and actions of an event page. */
export function useEventPage(initialEvent: Event, targetSection?: TargetSection) {
  const { user, profile } = useAuth();
  const userId = user?.id ?? null;
  const live = useLiveEvent(initialEvent);
  const hereCount = live.event.here_count ?? 0;
  const rights = useEventRole(live.event.id, userId, live.event.author_id);
  /**
   * For a suspended event, everyone except the organiser's team and admins sees only the details on a ticket.
   */
  const isClosed = !!live.event.auto_hidden && !rights.hasRole && profile?.role !== 'admin';
  const event = isClosed ? ticketEventOf(live.event) : live.event;
  const viewer = useViewerStatus(live.event, userId, isClosed);
  const { viewerStatus } = viewer;
  // Broadcasts may have been missed while offline, so refetch.
  const onReconnected = useEffectEvent(() => {
    void live.reload();
    viewer.refresh();
  });
  useEffect(() => {
    const unsubscribers = [
      onReconnect(() => onReconnected()),
      requestsRecovered.watch(() => onReconnected()),
    ];
    return () => {
      for (const end of unsubscribers) end();
    };
  }, []);
  const { faces, read: readFaces } = useGoingFaces(event, userId, viewer.refresh);
  useRecordView(event, userId);

  const [linked, setLinked] = useState<SectionLink>();
  const start = startTimeOf(event);
  // Update every minute: the event may start or end while the page is open.
  const now = useMinute();
  const hasStarted = start !== null && start <= now;
  const isPast = isOver(event, now);

  const { capacity = 0, isSoldOut, spotsLeft } = capacityStatusOf(event);
  const section: EventSlotProps = {
    event,
    userId,
    rights,
    here: hereCount,
    capacity,
    isSoldOut,
    hasStarted,
    isOver: isPast,
    isDoorOpen: isDoorOpen(event, now),
    isSport: isSportCategory(event.category),
    isHere: viewerStatus.isHere,
    targetSection,
    linked,
    openSection: (key, options) => setLinked({ key, ...options }),
  };

  const isCancelled = event.status === 'cancelled' || event.status === 'deleted';
  /**
   * Organisers have no RSVP. Past and cancelled events accept none, suspended ones only changes by people who
   * are going.
   */
  const canAnswer =
    !rights.isOrganiser && !isCancelled && !isPast && (!isClosed || viewerStatus.rsvp === 'going');
  const touchDownState = touchDownAvailability(event, useLastPosition(), now);
  const isScanning = section.isDoorOpen && rights.canScan && !isCalledOff(event);
  const canTouchDown =
    canAnswer &&
    !isScanning &&
    touchDownState === 'here' &&
    viewerStatus.rsvp === 'going' &&
    !viewerStatus.isHere;
  /** Keep the ticket available until the door closes: entry may take longer than planned. */
  const holdsTicket =
    viewerStatus.rsvp === 'going' && !rights.isOrganiser && !isCancelled && !isDoorClosed(event, now);

  return {
    ...section,
    section,
    spotsLeft,
    start,
    mayRemind: canSetReminder(event, now),
    isCancelled,
    isClosed,
    canAnswer,
    holdsTicket,
    /** `here`, `perhaps` or null: whether the user can touch down. */
    touchDownState,
    /** True if Touch Down is the next step for a user who is going. */
    canTouchDown,
    /** True if the user can scan tickets and the door is open. */
    isScanning,
    /** True if the page shows the user's own RSVP next to another action. */
    hasSecondStep: canTouchDown || (isScanning && (canAnswer || holdsTicket)),
    viewerStatus: viewerStatus,
    unsentRsvp: useUnsentRsvp(event.id, userId),
    /** Null while loading. */
    faces,
    ...useRsvpActions(event, userId, () => void readFaces()),
    visit: useVisitActions(event, userId, openCrossedPaths),
    share: () => void shareEvent(event, hereCount),
    refresh: () => Promise.all([live.reload(), viewer.read(), readFaces(), rights.reload()]),
  };
}

export type EventPage = ReturnType<typeof useEventPage>;
export type EventPageProps = { page: EventPage };
