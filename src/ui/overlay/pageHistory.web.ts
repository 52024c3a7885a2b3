import { backStack } from './backStack';
import type { Place } from './pageHistory';

export type { Place };

/** Left in each entry of ours; `under` is the page below an entry that belongs to open sheets. */
type Entry = { under?: string } | null;

/** A sheet that opens in the same breath takes over the entry of the one that closed. */
const BREATH_MS = 50;

let page = '/';
let sheet: string | null = null;
/** The browser stands on the one entry that all open sheets share. */
let onTop = false;
/** A step back of our own is under way, and what has to wait for its end. */
let waiting: (() => void)[] | null = null;
let moved: ((place: Place) => void) | null = null;

const here = () => location.pathname + location.search;
const afterStep = (act: () => void) => (waiting ? void waiting.push(act) : act());

function stepBack() {
  waiting = [];
  history.back();
}

function settle() {
  if (waiting) return;
  if (backStack.size > 0) {
    const address = sheet ?? page;
    if (!onTop) history.pushState({ under: page }, '', address);
    else if (here() !== address) history.replaceState({ under: page }, '', address);
    onTop = true;
  } else if (onTop) {
    setTimeout(() => onTop && !waiting && backStack.size === 0 && !arriving && stepBack(), BREATH_MS);
  }
}

/** A sheet of the history is being opened again; its entry is kept for it. */
let arriving = false;

function onPop() {
  if (waiting) {
    const acts = waiting;
    waiting = null;
    onTop = false;
    for (const act of acts) act();
    return settle();
  }
  const under = (history.state as Entry)?.under;
  if (onTop && under === undefined && here() === page) {
    onTop = false;
    backStack.pop();
    return settle();
  }
  backStack.closeAll();
  arriving = under !== undefined;
  onTop = arriving;
  page = under ?? here();
  sheet = arriving && here() !== page ? here() : null;
  if (arriving && !sheet) return pageHistory.leaveSheet();
  moved?.({ page, sheet });
}

/**
 * The browser's history in step with the app: one entry for each page, and while sheets are open one more on
 * top, so that going back closes the newest of them and going forward opens it again.
 */
export const pageHistory = {
  /** Where the browser stands. */
  now(): Place {
    const under = (history.state as Entry)?.under ?? here();
    return { page: under, sheet: here() === under ? null : here() };
  },

  /** Answers where the browser stands; later moves of the person are told. */
  start(onMove: (place: Place) => void): Place {
    moved = onMove;
    ({ page, sheet } = pageHistory.now());
    arriving = onTop = !!(history.state as Entry)?.under;
    if (arriving && !sheet) pageHistory.leaveSheet();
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
      // The entry of sheets that are closing becomes the page's.
      if (onTop && backStack.size === 0) history.replaceState(null, '', address);
      else if (!onTop) history.pushState(null, '', address);
      onTop = onTop && backStack.size > 0;
      settle();
    }),

  /** The page goes on under another address. */
  replace: (address: string, title?: string) =>
    afterStep(() => {
      if (title) document.title = title;
      page = address;
      if (!onTop) history.replaceState(null, '', address);
    }),

  /** The newest open sheet that has an address, or none. */
  nameSheet(address: string | null) {
    if (arriving && !address) return;
    arriving = false;
    sheet = address;
    settle();
  },

  /** What the history asked for could not be opened again. */
  leaveSheet() {
    arriving = false;
    sheet = null;
    if (onTop && !waiting && backStack.size === 0) stepBack();
  },
};
