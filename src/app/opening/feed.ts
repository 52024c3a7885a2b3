import type { LatLon } from '../../core/geo';
import { browserStore } from '../../core/store/browserStore';
import { type AgeLimitedCount, ageLimitedCacheKey } from '../../data/events/feeds/ageLimited';
import { eventsInFinalOrder, markFriendsEvents, sortUpcomingEvents } from '../../data/events/feeds/dayOrder';
import { feedPageKey, toVisibleEvents } from '../../data/events/feeds/feedPage';
import { TRENDING_ROWS } from '../../data/events/feeds/openingRequests';
import { pageSize } from '../../data/events/feeds/pageRange';
import type { TrendingItem } from '../../data/ranking/trendingList';
import type { Event } from '../../data/records';
import { cardLabel, cardTitle } from '../../eventkit/card/cardText';
import { feedColumnLayoutOf } from '../../feed/feedColumnLayout';
import { INITIAL_FILTER } from '../../feed/feedFilter';
import { feedCardsOf } from '../../feed/feedOrder';
import { hiddenEventsText } from '../../feed/hiddenEventsText';
import { FEED_LAYOUT_KEY } from '../../feed/useFeedLayout';
import { filterVisibleEvents } from '../../feed/visibleEvents';
import { registerScreens } from '../../shell/screens';
import { addSlots } from '../../shell/slots';
import { BREAKPOINT } from '../../theme';
import { screens } from '../screens';
import { slots } from '../slots';
import { cover, drawn, isAppLoading, read } from './cover';
import { jsx, renderToHtml } from './plain/react';
import { LIST_ID, StaticFeed } from './StaticFeed';

/**
 * Shows the first events while the app's code loads, by rendering the app's components to HTML once. The app
 * replaces them when its own first card is mounted (`src/core/staticShell.web.ts`).
 */

/** Height above the first card, in windows that fit several cards. */
const HEADER_HEIGHT = 140;
/** Used to calculate how many cards fit into the window. */
const MIN_CARD_HEIGHT = 340;
/** Number of rows that are rendered if the user scrolls before the app runs. */
const MAX_ROWS = 10;
/** Maximum wait for trending and age-restricted events after the first events have arrived. */
const RESPONSE_TIMEOUT_MS = 300;
const MAX_SCROLL_ATTEMPTS = 20;
const PAGE_TIMEOUT_MS = 6000;

interface Responses {
  rows: Event[];
  trending: TrendingItem[];
  /** Undefined for signed-in users, and if the response was too slow. */
  limited?: AgeLimitedCount[];
}

function show(userId: string | null, location: LatLon | null, { rows, trending, limited }: Responses) {
  const { mode } = INITIAL_FILTER;
  const order = { near: location };
  const events = sortUpcomingEvents(markFriendsEvents(toVisibleEvents(rows), order, new Date()), order);
  const hasMore = rows.length === pageSize(mode);
  const first = hasMore ? eventsInFinalOrder(events, order) : events;
  const visible = filterVisibleEvents(userId, first);
  const feedProps = {
    userId,
    trending,
    events: feedCardsOf(visible, mode, location, Date.now()),
    hasMore,
    hiddenSoon: hiddenEventsText(limited?.[0], !!location),
  };
  if (!feedProps.events.length) return;
  const write = (cards: number) => renderToHtml(jsx(StaticFeed, { ...feedProps, cards }));
  const fillsView = feedColumnLayoutOf({ width: innerWidth, height: innerHeight }).first !== null;
  const { box, dismiss, clearPendingTap } = cover(
    write(fillsView ? 1 : Math.max(1, Math.ceil((innerHeight - HEADER_HEIGHT) / MIN_CARD_HEIGHT))),
    (label, at) => {
      const event = feedProps.events.find(
        (event) => label === cardTitle(event) || label === cardLabel(event),
      );
      // If the code of the event page fails to load, the tap is repeated in the app.
      if (event && at.closest('[role=article]')) openEvent(userId, event, clearPendingTap).catch(() => {});
      return false;
    },
  );
  const list = box.querySelector<HTMLElement>(`#${LIST_ID}`)!;
  // Lets the user scroll even if only one card is rendered.
  list.style.paddingBottom = '100vh';
  list.addEventListener(
    'scroll',
    () => {
      list.style.paddingBottom = '';
      const fullFeed = document.createElement('div');
      fullFeed.innerHTML = write(MAX_ROWS);
      list.append(...[...fullFeed.querySelector(`#${LIST_ID}`)!.children].slice(list.children.length));
    },
    { once: true },
  );

  // The app uses the processed data in `opening.cachedData` instead.
  globalThis.earlyRequests = undefined;
  globalThis.opening = {
    cachedData: {
      [feedPageKey({ mode, userId, userLat: location?.lat, userLon: location?.lon })]: {
        events,
        total: rows.length,
        page: 0,
        hasMore,
        // Start of this page load, so that cached data from the last visit counts as older.
        askedAt: performance.timeOrigin,
      },
      ...(trending.length && { [`trending:${TRENDING_ROWS}`]: trending }),
      ...(limited && { [ageLimitedCacheKey(location)]: limited }),
    },
    async end(taker) {
      globalThis.opening = undefined;
      if (taker && list.scrollTop) await restoreScrollPosition(list, taker);
      await dismiss();
    },
  };
}

/**
 * Shows the event page at once after a tap on a card. The app then replaces the feed and repeats the tap,
 * which opens the real page below the static one.
 */
async function openEvent(userId: string | null, event: Event, clearPendingTap: () => void) {
  const feed = globalThis.opening;
  const { show } = await import('./event');
  if (!feed || globalThis.opening !== feed) return;
  show(userId, event, () => {
    // The feed has been replaced, so the real page is loading and handles closing itself.
    if (globalThis.opening === page) return false;
    globalThis.opening = feed;
    clearPendingTap();
    return true;
  });
  const page = globalThis.opening;
  globalThis.opening = {
    cachedData: page.cachedData,
    async end(taker) {
      const isTapped = feed.end(taker);
      globalThis.opening = page;
      // The code of the event page may fail to load.
      setTimeout(() => globalThis.opening?.end(), PAGE_TIMEOUT_MS);
      await isTapped;
    },
  };
}

const cardsIn = (list: Element) => [...list.querySelectorAll('[role=article]')];
const top = (card: Element) => card.getBoundingClientRect().top;
/** Returns the label of the card's picture, with title, date and place. */
const labelOf = (card: Element) => card.querySelector('[aria-label]')?.getAttribute('aria-label');

/**
 * Scrolls the app's list to the card that the user is reading. Images above it change the height while they
 * load, so repeat it.
 */
async function restoreScrollPosition(list: Element, appList: Element) {
  const visibleCard = cardsIn(list).find((card) => card.getBoundingClientRect().bottom > 0);
  appList.scrollTop = list.scrollTop;
  for (let attempt = 0; visibleCard && attempt < MAX_SCROLL_ATTEMPTS; attempt++) {
    await drawn();
    const matchingCard = cardsIn(appList).find((card) => labelOf(card) === labelOf(visibleCard));
    const offset = matchingCard && Math.round(top(matchingCard) - top(visibleCard));
    if (offset === 0) return;
    appList.scrollTop += offset ?? 0;
  }
}

async function start() {
  const early = globalThis.earlyRequests;
  const isHome = location.pathname === '/' && !location.search && !location.hash;
  if (!early || !isHome || innerWidth >= BREAKPOINT.wide || browserStore.get(FEED_LAYOUT_KEY) === 'grid')
    return;
  const [events, ...otherRequests] = Object.values(early.responses).map(read);
  const rows = await events;
  const timeout = new Promise((resolve) => setTimeout(resolve, RESPONSE_TIMEOUT_MS));
  const [trending, limited] = await Promise.all(
    otherRequests.map((request) => Promise.race([request, timeout])),
  );
  if (rows && isAppLoading())
    show(early.userId, early.place, { rows, trending: trending ?? [], limited: limited ?? undefined });
}

registerScreens(screens);
addSlots(slots);
start().catch((error) => console.error('[Opening]', error));
