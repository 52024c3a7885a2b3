import type { Spot } from '../../core/geo';
import { browserStore } from '../../core/store/browserStore';
import { type AgeLimited, ageLimitedKey } from '../../data/events/feeds/ageLimited';
import { markFriendsEvents, placedEvents, upcomingEvents } from '../../data/events/feeds/dayOrder';
import { pageKey, shownRows } from '../../data/events/feeds/feedPage';
import { TRENDING_ROWS } from '../../data/events/feeds/openingRequests';
import { pageSize } from '../../data/events/feeds/pageRange';
import type { TrendingItem } from '../../data/ranking/trendingList';
import type { Event } from '../../data/records';
import { cardLabel, cardTitle } from '../../eventkit/card/cardText';
import { feedSpace } from '../../feed/feedSpace';
import { OPENING_FILTER } from '../../feed/filter';
import { hiddenSoonText } from '../../feed/hiddenSoon';
import { cardsOf } from '../../feed/order';
import { LAYOUT_KEY } from '../../feed/useFeedLayout';
import { visibleTo } from '../../feed/viewer';
import { setDoors } from '../../shell/doors';
import { addSlots } from '../../shell/slots';
import { BREAKPOINT } from '../../theme';
import { doors } from '../doors';
import { slots } from '../slots';
import { cover, drawn, isAppAway, read } from './cover';
import { LIST, OpeningFeed } from './OpeningFeed';
import { jsx, written } from './plain/react';

/**
 * Shows the first events while the app's code is still on its way: the same components, written down once as
 * plain text. The app takes over when its own first card stands (`src/core/takeOver.web.ts`).
 */

/** In wide windows several cards are in view: the height above the first one, and the lowest card's. */
const HEADER = 140;
const CARD = 340;
/** Rows that are added when the user scrolls before the app runs. */
const IN_ALL = 10;
/** The events don't wait long for the other responses. */
const PATIENCE_MS = 300;
const MOST_TRIES = 20;
const LONGEST_MS = 6000;

interface Responses {
  rows: Event[];
  trending: TrendingItem[];
  /** Missing for members, and when it didn't arrive in time. */
  limited?: AgeLimited[];
}

function show(userId: string | null, near: Spot | null, { rows, trending, limited }: Responses) {
  const { mode } = OPENING_FILTER;
  const events = upcomingEvents(markFriendsEvents(shownRows(rows), near, new Date()), { near });
  const hasMore = rows.length === pageSize(mode);
  const first = hasMore ? placedEvents(events, { near }) : events;
  const visible = visibleTo(userId, first);
  const given = {
    userId,
    trending,
    events: cardsOf(visible, mode, near, Date.now()),
    hasMore,
    hiddenSoon: hiddenSoonText(limited?.[0], !!near),
  };
  if (!given.events.length) return;
  const write = (cards: number) => written(jsx(OpeningFeed, { ...given, cards }));
  const fillsView = feedSpace({ width: innerWidth, height: innerHeight }).first !== null;
  const { box, leave, forget } = cover(
    write(fillsView ? 1 : Math.max(1, Math.ceil((innerHeight - HEADER) / CARD))),
    (label, at) => {
      const event = given.events.find((one) => label === cardTitle(one) || label === cardLabel(one));
      // Without its code the tap waits for the app like any other.
      if (event && at.closest('[role=article]')) openEvent(userId, event, forget).catch(() => {});
      return false;
    },
  );
  const list = box.querySelector<HTMLElement>(`#${LIST}`)!;
  // Without it, a single card could not be scrolled away.
  list.style.paddingBottom = '100vh';
  list.addEventListener(
    'scroll',
    () => {
      list.style.paddingBottom = '';
      const whole = document.createElement('div');
      whole.innerHTML = write(IN_ALL);
      list.append(...[...whole.querySelector(`#${LIST}`)!.children].slice(list.children.length));
    },
    { once: true },
  );

  // The app takes what was made of the answers.
  globalThis.askedAhead = undefined;
  globalThis.opening = {
    known: {
      [pageKey({ mode, userId, userLat: near?.lat, userLon: near?.lon })]: {
        events,
        total: rows.length,
        page: 0,
        hasMore,
        // Not before the page began: what the last visit left is older.
        askedAt: performance.timeOrigin,
      },
      ...(trending.length && { [`trending:${TRENDING_ROWS}`]: trending }),
      ...(limited && { [ageLimitedKey(near)]: limited }),
    },
    async end(taker) {
      globalThis.opening = undefined;
      if (taker && list.scrollTop) await keepPlace(list, taker);
      await leave();
    },
  };
}

/** A tapped card's page is there at once. The feed takes over first, where the same tap opens the real page under it. */
async function openEvent(userId: string | null, event: Event, forgetTap: () => void) {
  const feed = globalThis.opening;
  const { show } = await import('./event');
  if (!feed || globalThis.opening !== feed) return;
  show(userId, event, () => {
    // The real page is on its way by then, and is closed itself.
    if (globalThis.opening === page) return false;
    globalThis.opening = feed;
    forgetTap();
    return true;
  });
  const page = globalThis.opening;
  globalThis.opening = {
    known: page.known,
    async end(taker) {
      const isTapped = feed.end(taker);
      globalThis.opening = page;
      // Its code may not come.
      setTimeout(() => globalThis.opening?.end(), LONGEST_MS);
      await isTapped;
    },
  };
}

const cardsIn = (list: Element) => [...list.querySelectorAll('[role=article]')];
const top = (card: Element) => card.getBoundingClientRect().top;
/** The picture's label: what, when and where. */
const nameOf = (card: Element) => card.querySelector('[aria-label]')?.getAttribute('aria-label');

/** Scrolls the app's list to the card that is being read: until its pictures stand, what is above has another height. */
async function keepPlace(list: Element, taker: Element) {
  const read = cardsIn(list).find((card) => card.getBoundingClientRect().bottom > 0);
  taker.scrollTop = list.scrollTop;
  for (let tries = 0; read && tries < MOST_TRIES; tries++) {
    await drawn();
    const same = cardsIn(taker).find((card) => nameOf(card) === nameOf(read));
    const away = same && Math.round(top(same) - top(read));
    if (away === 0) return;
    taker.scrollTop += away ?? 0;
  }
}

async function open() {
  const ahead = globalThis.askedAhead;
  const isHome = location.pathname === '/' && !location.search && !location.hash;
  if (!ahead || !isHome || innerWidth >= BREAKPOINT.wide || browserStore.get(LAYOUT_KEY) === 'grid') return;
  const [events, ...others] = Object.values(ahead.answers).map(read);
  const rows = await events;
  const patience = new Promise((resolve) => setTimeout(resolve, PATIENCE_MS));
  const [trending, limited] = await Promise.all(others.map((other) => Promise.race([other, patience])));
  if (rows && isAppAway())
    show(ahead.userId, ahead.place, { rows, trending: trending ?? [], limited: limited ?? undefined });
}

setDoors(doors);
addSlots(slots);
open().catch((error) => console.error('[Opening]', error));
