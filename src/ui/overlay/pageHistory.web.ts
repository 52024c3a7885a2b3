import { type BackEntry, backStack } from './backStack';
import type { HistoryLocation } from './pageHistory';

export type { HistoryLocation };

/** Left in each entry of the browser's that belongs to something open. */
type HistoryEntry = {
  id: number;
  /** Address of the page below everything open. */
  pageUrl: string;
  /** How many entries it lies above that page's own. */
  depth: number;
  url: string;
  /** The address is its own, so that it can be opened again; a question has that of the page it stands on. */
  hasOwnUrl: boolean;
};

/** What opens in the same breath takes over the entry of what closed. */
const REUSE_ENTRY_MS = 50;

let currentPage = '/';
let sheet: string | null = null;
const entries = new WeakMap<BackEntry, HistoryEntry>();
/** A step of our own is under way, and what has to wait for its end. */
let pendingActions: (() => void)[] | null = null;
/** Something of the history is being opened again; its entry is kept for it. */
let isReopening = false;
/** A step past an entry that has nothing to open is under way: on a slow phone sheets open before it has ended. */
let isSkipping = false;
/** The person's own step is closing what lay above. */
let isClosingAbove = false;
let notifyMove: ((place: HistoryLocation) => void) | null = null;

const here = () => location.pathname + location.search;
const current = () => history.state as HistoryEntry | null;
const currentDepth = () => current()?.depth ?? 0;
const afterStep = (act: () => void) => (pendingActions ? void pendingActions.push(act) : act());
const entryAt = (at: number) => entries.get(backStack.entries[at]);
const isOpenHere = () => backStack.entries.some((open) => entries.get(open)?.id === current()?.id);

/** Gives an entry to what has opened: the current one when nothing holds it any more, else a new one. */
function assignEntry(at: number) {
  const isFree = currentDepth() > 0 && !isOpenHere();
  const address = sheet ?? currentPage;
  const entry: HistoryEntry = {
    id: Math.random(),
    pageUrl: currentPage,
    depth: currentDepth() + (isFree ? 0 : 1),
    url: address,
    hasOwnUrl: address !== (entryAt(at - 1)?.url ?? currentPage),
  };
  entries.set(backStack.entries[at], entry);
  if (isFree) history.replaceState(entry, '', address);
  else history.pushState(entry, '', address);
}

/** How far above the newest open thing the browser stands. */
const depthAboveNewest = () => currentDepth() - (entryAt(backStack.size - 1)?.depth ?? 0);

function syncHistory() {
  if (pendingActions || isClosingAbove) return;
  for (const at of backStack.entries.keys()) {
    const entry = entryAt(at);
    if (!entry || entry.depth > currentDepth()) assignEntry(at);
  }
  if (depthAboveNewest() > 0) setTimeout(leaveClosedEntries, REUSE_ENTRY_MS);
}

/** Steps out of the entries of what has closed. */
function leaveClosedEntries() {
  if (pendingActions || isReopening || depthAboveNewest() <= 0) return;
  pendingActions = [];
  history.go(-depthAboveNewest());
}

/** There is nothing to open here: the entry before may have something. */
function skipEntry() {
  isReopening = true;
  isSkipping = true;
  history.back();
}

function closeAboveDepth(maxDepth: number) {
  const openCount = backStack.entries.filter((entry) => (entries.get(entry)?.depth ?? 0) > maxDepth).length;
  for (let closedCount = 0; closedCount < openCount; closedCount++) backStack.pop();
}

function onPopState() {
  if (pendingActions) {
    const acts = pendingActions;
    pendingActions = null;
    for (const act of acts) act();
    return syncHistory();
  }
  const hasGivenUp = isReopening && !isSkipping;
  isReopening = false;
  const entry = current();
  const under = entry?.pageUrl ?? here();
  const isElsewhere = under !== currentPage && !(entry && isOpenHere());
  isClosingAbove = true;
  if (isElsewhere) backStack.closeAll();
  else if (!isSkipping) closeAboveDepth(currentDepth());
  isClosingAbove = false;
  isSkipping = false;
  if (!isElsewhere && (!entry || isOpenHere())) {
    // Whoever steps back waits no longer for what was being opened.
    if (hasGivenUp) {
      sheet = entry?.url ?? null;
      notifyMove?.({ page: currentPage, sheet: null });
    }
    return syncHistory();
  }
  if (entry && !entry.hasOwnUrl) return skipEntry();
  currentPage = under;
  sheet = entry?.url ?? null;
  isReopening = !!sheet;
  notifyMove?.({ page: currentPage, sheet });
}

/**
 * The browser's history in step with the app: one entry for each page, and one more for each thing that lies open on
 * it, so that going back closes them one by one, and going forward opens again what has an address.
 */
export const pageHistory = {
  /** Where the browser stands. */
  now(): HistoryLocation {
    const entry = current();
    return { page: entry?.pageUrl ?? here(), sheet: entry?.hasOwnUrl ? entry.url : null };
  },

  /** Answers where the browser stands; later moves of the person are told. */
  start(onMove: (place: HistoryLocation) => void): HistoryLocation {
    notifyMove = onMove;
    ({ page: currentPage, sheet } = pageHistory.now());
    isReopening = !!sheet;
    if (current() && !sheet) skipEntry();
    return { page: currentPage, sheet };
  },

  stop() {
    notifyMove = null;
  },

  listen() {
    const end = backStack.watch(syncHistory);
    window.addEventListener('popstate', onPopState);
    return () => {
      end();
      window.removeEventListener('popstate', onPopState);
    };
  },

  /** Another page is shown below the sheets. */
  visit: (address: string, title?: string) =>
    afterStep(() => {
      if (title) document.title = title;
      if (address === currentPage) return;
      currentPage = address;
      // Whoever goes on to it waits no longer for what was being opened.
      if (isReopening && !isSkipping) {
        isReopening = false;
        sheet = null;
      }
      if (backStack.size > 0) return syncHistory();
      // The entry of a sheet that is closing becomes the page's; a page that was left stays in the history.
      const entry = current();
      if (entry && !entry.hasOwnUrl) history.replaceState(null, '', address);
      else history.pushState(null, '', address);
    }),

  /** The page goes on under another address. */
  replace: (address: string, title?: string) =>
    afterStep(() => {
      if (title) document.title = title;
      currentPage = address;
      if (!current()) history.replaceState(null, '', address);
    }),

  /** What a link leads to stands in the address at once: on a slow line people load the page anew. */
  follow(address: string): HistoryLocation {
    isReopening = true;
    sheet = address;
    const entry: HistoryEntry = {
      id: Math.random(),
      pageUrl: currentPage,
      depth: 1,
      url: address,
      hasOwnUrl: true,
    };
    history.pushState(entry, '', address);
    return { page: currentPage, sheet };
  },

  /** The newest open sheet that has an address, or none. */
  nameSheet(address: string | null) {
    if (isReopening && !address) return;
    isReopening = false;
    sheet = address;
    syncHistory();
  },

  /** What was being opened can't be, or nobody waits for it any longer. */
  leaveSheet() {
    if (!isReopening || isSkipping) return;
    sheet = null;
    if (!pendingActions) skipEntry();
  },
};
