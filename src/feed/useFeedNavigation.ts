import { useEffect, useEffectEvent } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { useStableHandlers } from '../core/hooks/useStableHandlers';
import { showToast } from '../core/toast';
import { withSoftTimeout } from '../core/withTimeout';
import { isDoorOpen, isOver } from '../data/events/eventHours';
import { FeedManager } from '../data/events/feeds/feedManager';
import type { Event, EventAuthor } from '../data/records';
import type { CardEvent } from '../eventkit/card/props';
import { isEventUnavailable, unavailableText } from '../eventkit/eventAvailability';
import { readEvents } from '../eventkit/eventReads';
import { eventStore } from '../eventkit/eventStore';
import { openSignUpForEvent } from '../eventkit/signInForEvent';
import { openEventById as readAndOpen } from '../shell/openEventById';
import { openWhenOnline } from '../shell/openWhenOnline';
import { HOME_TAB, tabPath } from '../shell/paths';
import { closeEvent, openEvent, openProfile, openReport, openScreen, openSignIn } from '../shell/screens';
import type { TabProps } from '../shell/tabs';
import { appendNewEvents } from './feedOrder';
import type { FeedController } from './useFeed';
import type { useRequireSignIn } from './useRequireSignIn';
import { readEventsForViewer } from './visibleEvents';

const REFRESH_TIMEOUT_MS = 2000;

const routes = () => import('../data/ranking/routeEngine');

type FeedTarget = Pick<TabProps['feed'], 'targetEvent' | 'onTargetHandled'>;

/** Opens screens from the feed and handles their results. */
export function useFeedNavigation(
  { userId, findEvent, list }: FeedController,
  { targetEvent, onTargetHandled }: FeedTarget,
  requireSignIn: ReturnType<typeof useRequireSignIn>,
) {
  const start = useLatest();

  const openEventById = (id: string) => {
    const loadedEvent = findEvent(id);
    if (loadedEvent) openEvent(loadedEvent);
    else void readAndOpen(id);
  };

  // Signing in replaces `list`, so the form must use the latest one.
  const { openForm } = useStableHandlers({
    openForm: () =>
      openScreen('postEvent', {
        onCreated(event) {
          if (!event.id) return;
          FeedManager.invalidate();
          list.addPosted(event);
        },
        onPostSuccess() {
          FeedManager.invalidate();
          list.refetch();
        },
      }),
  });
  const openPost = requireSignIn(() => void (userId ? openForm() : openSignIn()), openForm);

  const openRsvp = (event: CardEvent) => {
    // The event may have been cancelled while the user signed in.
    const loadedEvent = eventStore.event(event.id) ?? event;
    if (isEventUnavailable(loadedEvent)) showToast(unavailableText(loadedEvent));
    else openScreen('rsvp', { event });
  };

  const openTarget = useEffectEvent(async () => {
    const isLatest = start();
    const id = targetEvent?.id ?? targetEvent?.event_id;
    const section = targetEvent?.targetSection;
    const loadedEvent = id && findEvent(id);
    if (id === 'create') openPost();
    else if (loadedEvent) openEvent(loadedEvent, section);
    else if (id) await openWhenOnline({ to: 'event', id, targetSection: section }, tabPath(HOME_TAB));
    if (isLatest()) onTargetHandled();
  });
  useEffect(() => {
    if (targetEvent) void openTarget();
  }, [targetEvent]);

  return {
    openEventById,
    openPost,
    onSelectEvent: (event: CardEvent) => void openEvent(event),
    onOpenRarozProfile(author: EventAuthor | null | undefined) {
      if (author?.id) openProfile(author.id, author);
    },
    onReportTarget({ id, type }: { id: string; type: 'event' }) {
      if (userId) openReport(type, id);
      else openSignIn();
    },
    onRsvpEvent(event: CardEvent) {
      if (userId) openRsvp(event);
      else openSignUpForEvent(event.id);
    },
    openRsvp,
    /** While the door is open, start with the ticket scanner. */
    onAdminEvent: (event: CardEvent) =>
      void openScreen('eventTools', { event, tab: isDoorOpen(event, new Date()) ? 'scan' : 'feed' }),
    onEditEvent(event: CardEvent) {
      openScreen('editEvent', {
        event,
        onUpdated(changed: Event) {
          FeedManager.invalidate(changed.id);
          eventStore.learn([changed]);
        },
        onDeleted(eventId) {
          FeedManager.invalidate(eventId);
          list.remove(eventId);
          closeEvent(eventId);
        },
        onSaved() {
          FeedManager.invalidate();
          list.refetch();
        },
      });
    },
    /** Opens a map with the shortest route between the events of the journey. */
    async openJourney(pinned: Event[]) {
      // Refetch the events, as they may have changed. Offline, use the stored ones.
      const read = readEvents(pinned.map(({ id }) => id));
      await withSoftTimeout(read, REFRESH_TIMEOUT_MS);
      const upcomingEvents = pinned
        .map((event): Event => ({ ...event, ...eventStore.event(event.id) }))
        .filter((event) => !isEventUnavailable(event) && !isOver(event, new Date()));
      if (!upcomingEvents.length) return showToast('Your pinned Yolvs are over or were called off.');
      const { RouteEngine } = await routes();
      const events = await RouteEngine.calculateOptimalPath(upcomingEvents);
      if (!events.length) return showToast('None of your pinned Yolvs has a day and a place yet.');
      openScreen('eventMap', { events, isRoute: true, userCoords: null, onSelectEvent: openEvent });
    },
    openRoulette: () =>
      openScreen('roulette', {
        events: list.events,
        async readUpcomingEvents() {
          const pages = await Promise.all(
            [0, 1].map((page) => FeedManager.fetchOpening(userId, undefined, page)),
          );
          for (const { events, askedAt = 0 } of pages) eventStore.learn(events, askedAt);
          const events = pages.reduce<Event[]>((all, page) => appendNewEvents(all, page.events), []);
          return pages[0].failed ? undefined : readEventsForViewer(userId, events);
        },
        onSelectEvent: openEvent,
      }),
  };
}
