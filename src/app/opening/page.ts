import type { Spot } from '../../core/geo';
import { browserStore } from '../../core/store/browserStore';
import { pageKey, pageSize, placedEvents, shownRows, upcomingEvents } from '../../data/events/feedPage';
import { TRENDING_ROWS } from '../../data/events/openingRequests';
import type { TrendingItem } from '../../data/ranking/trendingManager';
import type { Event } from '../../data/records';
import { OPENING_FILTER } from '../../feed/filter';
import { cardsOf } from '../../feed/order';
import { LAYOUT_KEY } from '../../feed/useFeedLayout';
import { visibleTo } from '../../feed/viewer';
import { setDoors } from '../../shell/doors';
import { setSlots } from '../../shell/slots';
import { BREAKPOINT } from '../../theme';
import { doors } from '../doors';
import { slots } from '../slots';
import { LIST, Opening } from './Opening';
import { BASE } from './plain/native';
import { jsx, written } from './plain/react';

/**
 * Shows the first events while the app's code is still on its way: the same components, written down once as
 * plain text. The app takes over when its own first card stands (`src/core/takeOver.web.ts`).
 */

/** What stands above the first card, and no card is lower. */
const HEADER = 140;
const CARD = 340;
/** What there is for somebody who scrolls before the app runs. */
const IN_ALL = 10;
/** The events don't wait long for what trends. */
const PATIENCE_MS = 300;
const MOST_TRIES = 20;

function show(userId: string | null, near: Spot | null, rows: Event[], trending: TrendingItem[]) {
  const { mode } = OPENING_FILTER;
  const events = upcomingEvents(shownRows(rows), { near });
  const hasMore = rows.length === pageSize(mode);
  const first = hasMore ? placedEvents(events, { near }) : events;
  const given = { userId, trending, events: cardsOf(visibleTo(userId, first), mode, near), hasMore };
  if (!given.events.length) return;
  const write = (box: HTMLElement, cards: number) => {
    box.innerHTML = written(jsx(Opening, { ...given, cards }));
    return box.querySelector<HTMLElement>(`#${LIST}`)!;
  };
  const box = document.createElement('div');
  box.id = 'opening';
  const list = write(box, Math.max(1, Math.ceil((innerHeight - HEADER) / CARD)));
  box.insertAdjacentHTML('afterbegin', `<style>${BASE}</style>`);
  document.body.append(box);

  list.addEventListener(
    'scroll',
    () => {
      const whole = write(document.createElement('div'), IN_ALL);
      list.append(...[...whole.children].slice(list.children.length));
    },
    { once: true },
  );
  let tap: { x: number; y: number; name?: string | null } | undefined;
  box.addEventListener('click', ({ clientX: x, clientY: y, target }) => {
    tap = { x, y, name: labelAround(target as Element) };
    box.classList.add('busy');
  });
  // A window that turns waits for the app.
  const width = innerWidth;
  addEventListener('resize', () => innerWidth !== width && box.remove());

  // The app takes what was made of the answers.
  globalThis.askedAhead = undefined;
  globalThis.opening = {
    known: {
      [pageKey({ mode, userId, userLat: near?.lat, userLon: near?.lon })]: {
        events,
        total: rows.length,
        page: 0,
        hasMore,
      },
      ...(trending.length && { [`trending:${TRENDING_ROWS}`]: trending }),
    },
    async end(taker) {
      globalThis.opening = undefined;
      if (taker && list.scrollTop) await keepPlace(list, taker);
      await drawn();
      box.remove();
      const there = tap && (document.elementFromPoint(tap.x, tap.y) as HTMLElement | null);
      // Something else may lie there by now.
      if (!there || labelAround(there) !== tap?.name) return;
      there.focus();
      there.click();
    },
  };
}

/** Two frames later what was asked for stands on screen. */
const drawn = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

const labelAround = (element: Element) => element.closest('[aria-label]')?.getAttribute('aria-label');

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
  const read = async (answer: Promise<Response | null>) => {
    const arrived = await answer;
    // The app may have been quicker.
    return arrived?.ok && !arrived.bodyUsed ? arrived.clone().json() : null;
  };
  const [events, trending] = Object.values(ahead.answers).map(read);
  const rows = await events;
  const patience = new Promise((resolve) => setTimeout(resolve, PATIENCE_MS));
  const leading = (await Promise.race([trending, patience])) ?? [];
  // Where the page no longer says that the app is opening, the app is there.
  if (rows && document.querySelector('#root .opening')) show(ahead.userId, ahead.place, rows, leading);
}

setDoors(doors);
setSlots(slots);
open().catch((error) => console.error('[Opening]', error));
