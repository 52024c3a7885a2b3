import { type BackEntry, backStack } from './backStack';
import type { Place } from './pageHistory';

export type { Place };

/** Left in each entry of the browser's that belongs to something open. */
type Entry = {
  id: number;
  /** Address of the page below everything open. */
  under: string;
  /** How many entries it lies above that page's own. */
  depth: number;
  address: string;
  /** The address is its own, so that it can be opened again; a question has that of the page it stands on. */
  own: boolean;
};

/** What opens in the same breath takes over the entry of what closed. */
const BREATH_MS = 50;

let page = '/';
let sheet: string | null = null;
const entries = new WeakMap<BackEntry, Entry>();
/** A step of our own is under way, and what has to wait for its end. */
let waiting: (() => void)[] | null = null;
/** Something of the history is being opened again; its entry is kept for it. */
let arriving = false;
/** A step past an entry that has nothing to open is under way: on a slow phone sheets open before it has ended. */
let passing = false;
/** The person's own step is closing what lay above. */
let closing = false;
let moved: ((place: Place) => void) | null = null;

const here = () => location.pathname + location.search;
const current = () => history.state as Entry | null;
const depth = () => current()?.depth ?? 0;
const afterStep = (act: () => void) => (waiting ? void waiting.push(act) : act());
const entryAt = (at: number) => entries.get(backStack.entries[at]);
const isOpenHere = () => backStack.entries.some((open) => entries.get(open)?.id === current()?.id);

/** Gives an entry to what has opened: the current one when nothing holds it any more, else a new one. */
function enter(at: number) {
  const isFree = depth() > 0 && !isOpenHere();
  const address = sheet ?? page;
  const entry: Entry = {
    id: Math.random(),
    under: page,
    depth: depth() + (isFree ? 0 : 1),
    address,
    own: address !== (entryAt(at - 1)?.address ?? page),
  };
  entries.set(backStack.entries[at], entry);
  if (isFree) history.replaceState(entry, '', address);
  else history.pushState(entry, '', address);
}

/** How far above the newest open thing the browser stands. */
const above = () => depth() - (entryAt(backStack.size - 1)?.depth ?? 0);

function settle() {
  if (waiting || closing) return;
  for (const at of backStack.entries.keys()) {
    const entry = entryAt(at);
    if (!entry || entry.depth > depth()) enter(at);
  }
  if (above() > 0) setTimeout(leave, BREATH_MS);
}

/** Steps out of the entries of what has closed. */
function leave() {
  if (waiting || arriving || above() <= 0) return;
  waiting = [];
  history.go(-above());
}

/** There is nothing to open here: the entry before may have something. */
function pass() {
  arriving = true;
  passing = true;
  history.back();
}

function closeAbove(kept: number) {
  const open = backStack.entries.filter((one) => (entries.get(one)?.depth ?? 0) > kept).length;
  for (let closed = 0; closed < open; closed++) backStack.pop();
}

function onPop() {
  if (waiting) {
    const acts = waiting;
    waiting = null;
    for (const act of acts) act();
    return settle();
  }
  const hasGivenUp = arriving && !passing;
  arriving = false;
  const entry = current();
  const under = entry?.under ?? here();
  const isElsewhere = under !== page && !(entry && isOpenHere());
  closing = true;
  if (isElsewhere) backStack.closeAll();
  else if (!passing) closeAbove(depth());
  closing = false;
  passing = false;
  if (!isElsewhere && (!entry || isOpenHere())) {
    // Whoever steps back waits no longer for what was being opened.
    if (hasGivenUp) {
      sheet = entry?.address ?? null;
      moved?.({ page, sheet: null });
    }
    return settle();
  }
  if (entry && !entry.own) return pass();
  page = under;
  sheet = entry?.address ?? null;
  arriving = !!sheet;
  moved?.({ page, sheet });
}

/**
 * The browser's history in step with the app: one entry for each page, and one more for each thing that lies open on
 * it, so that going back closes them one by one, and going forward opens again what has an address.
 */
export const pageHistory = {
  /** Where the browser stands. */
  now(): Place {
    const entry = current();
    return { page: entry?.under ?? here(), sheet: entry?.own ? entry.address : null };
  },

  /** Answers where the browser stands; later moves of the person are told. */
  start(onMove: (place: Place) => void): Place {
    moved = onMove;
    ({ page, sheet } = pageHistory.now());
    arriving = !!sheet;
    if (current() && !sheet) pass();
    return { page, sheet };
  },

  stop() {
    moved = null;
  },

  listen() {
    const end = backStack.watch(settle);
    window.addEventListener('popstate', onPop);
    return () => {
      end();
      window.removeEventListener('popstate', onPop);
    };
  },

  /** Another page is shown below the sheets. */
  visit: (address: string, title?: string) =>
    afterStep(() => {
      if (title) document.title = title;
      if (address === page) return;
      page = address;
      // Whoever goes on to it waits no longer for what was being opened.
      if (arriving && !passing) {
        arriving = false;
        sheet = null;
      }
      if (backStack.size > 0) return settle();
      // The entry of a sheet that is closing becomes the page's; a page that was left stays in the history.
      const entry = current();
      if (entry && !entry.own) history.replaceState(null, '', address);
      else history.pushState(null, '', address);
    }),

  /** The page goes on under another address. */
  replace: (address: string, title?: string) =>
    afterStep(() => {
      if (title) document.title = title;
      page = address;
      if (!current()) history.replaceState(null, '', address);
    }),

  /** What a link leads to stands in the address at once: on a slow line people load the page anew. */
  follow(address: string): Place {
    arriving = true;
    sheet = address;
    const entry: Entry = { id: Math.random(), under: page, depth: 1, address, own: true };
    history.pushState(entry, '', address);
    return { page, sheet };
  },

  /** The newest open sheet that has an address, or none. */
  nameSheet(address: string | null) {
    if (arriving && !address) return;
    arriving = false;
    sheet = address;
    settle();
  },

  /** What was being opened can't be, or nobody waits for it any longer. */
  leaveSheet() {
    if (!arriving || passing) return;
    sheet = null;
    if (!waiting) pass();
  },
};
