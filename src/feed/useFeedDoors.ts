import { useEffect, useEffectEvent } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { tell } from '../core/tell';
import { soon } from '../core/withTimeout';
import { isDoorOpen, isOver } from '../data/events/eventHours';
import { FeedManager } from '../data/events/feeds/feedManager';
import type { Event, EventAuthor } from '../data/records';
import type { CardEvent } from '../eventkit/card/props';
import { eventStore } from '../eventkit/eventStore';
import { isOff, offText } from '../eventkit/isOff';
import { readEvents } from '../eventkit/reads';
import { signUpFor } from '../eventkit/signInFor';
import { HOME, tabAddress } from '../shell/address';
import { closeEvent, openDoor, openEvent, openProfile, openReport, openSignIn } from '../shell/doors';
import { openAtLast } from '../shell/openAtLast';
import { openEventById as readAndOpen } from '../shell/openEventById';
import type { TabProps } from '../shell/tabs';
import { appendPage } from './order';
import type { Feed } from './useFeed';
import { eventsForViewer } from './viewer';

const PATIENCE_MS = 2000;

const routes = () => import('../data/ranking/routeEngine');

type FeedTarget = Pick<TabProps['feed'], 'targetEvent' | 'onTargetHandled'>;

/** What opens from the feed, and what the feed takes over from there. */
export function useFeedDoors({ userId, find, list }: Feed, { targetEvent, onTargetHandled }: FeedTarget) {
  const start = useLatest();

  const openEventById = (id: string) => {
    const known = find(id);
    if (known) openEvent(known);
    else void readAndOpen(id);
  };

  const openForm = () =>
    openDoor('postEvent', {
      onCreated(event) {
        if (!event.id) return;
        FeedManager.invalidate();
        list.addPosted(event);
      },
      onPostSuccess() {
        FeedManager.invalidate();
        list.renew();
      },
    });
  const openPost = () => void (userId ? openForm() : openSignIn());

  const openAnswer = (event: CardEvent) => {
    // It may have been called off while somebody signed in.
    const known = eventStore.event(event.id) ?? event;
    if (isOff(known)) tell(offText(known));
    else openDoor('rsvp', { event });
  };

  const openTarget = useEffectEvent(async () => {
    const isLatest = start();
    const id = targetEvent?.id ?? targetEvent?.event_id;
    const about = targetEvent?.about;
    const known = id && find(id);
    if (id === 'create') openPost();
    else if (known) openEvent(known, about);
    else if (id) await openAtLast({ to: 'event', id, about }, tabAddress(HOME));
    if (isLatest()) onTargetHandled();
  });
  useEffect(() => {
    if (targetEvent) void openTarget();
  }, [targetEvent]);

  return {
    openEventById,
    openPost,
    openForm,
    onSelectEvent: (event: CardEvent) => void openEvent(event),
    onOpenRarozProfile(author: EventAuthor | null | undefined) {
      if (author?.id) openProfile(author.id, author);
    },
    onReportTarget({ id, type }: { id: string; type: 'event' }) {
      if (userId) openReport(type, id);
      else openSignIn();
    },
    onRsvpEvent(event: CardEvent) {
      if (userId) openAnswer(event);
      else signUpFor(event.id);
    },
    openAnswer,
    /** While guests arrive, the organiser's tools open with the scanner. */
    onAdminEvent: (event: CardEvent) =>
      void openDoor('eventTools', { event, tab: isDoorOpen(event, new Date()) ? 'scan' : 'feed' }),
    onEditEvent(event: CardEvent) {
      openDoor('editEvent', {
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
          list.renew();
        },
      });
    },
    /** The pinned events on a map, in the order of the best way. */
    async openJourney(pinned: Event[]) {
      // Some may have moved since they were pinned, or be off. Without a connection they stand as they are known.
      const read = readEvents(pinned.map(({ id }) => id));
      await soon(read, PATIENCE_MS);
      const coming = pinned
        .map((event): Event => ({ ...event, ...eventStore.event(event.id) }))
        .filter((event) => !isOff(event) && !isOver(event, new Date()));
      if (!coming.length) return tell('Your pinned Yolvs are over or were called off.');
      const { RouteEngine } = await routes();
      const events = await RouteEngine.calculateOptimalPath(coming);
      if (!events.length) return tell('None of your pinned Yolvs has a day and a place yet.');
      openDoor('eventMap', { events, isRoute: true, userCoords: null, onSelectEvent: openEvent });
    },
    openRoulette: () =>
      openDoor('roulette', {
        events: list.events,
        async readComing() {
          const pages = await Promise.all(
            [0, 1].map((page) => FeedManager.fetchOpening(userId, undefined, page)),
          );
          for (const { events, askedAt = 0 } of pages) eventStore.learn(events, askedAt);
          const events = pages.reduce<Event[]>((all, page) => appendPage(all, page.events), []);
          return pages[0].failed ? undefined : eventsForViewer(userId, events);
        },
        onSelectEvent: openEvent,
      }),
  };
}
