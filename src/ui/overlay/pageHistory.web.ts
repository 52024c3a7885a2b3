import { type BackEntry, backStack } from './backStack';
import type { HistoryLocation } from './pageHistory';

export type { HistoryLocation };

/** The state object of the history entry of an open layer. */
type HistoryEntry = {
  id: number;
  /** URL of the page below all layers. */
  pageUrl: string;
  /** Distance from the page's own history entry. */
  depth: number;
  url: string;
  /**
   * True if the layer has a URL of its own, so that it can be reopened. Dialogs share the URL of the layer
   * below.
   */
  hasOwnUrl: boolean;
};

/** A layer that opens within this time after another one closed reuses its history entry. */
const REUSE_ENTRY_MS = 50;

let currentPage = '/';
let currentSheet: string | null = null;
const entries = new WeakMap<BackEntry, HistoryEntry>();
/** Actions queued until a history step by the app has finished. Null while no such step is running. */
let pendingActions: (() => void)[] | null = null;
/**
 * - reopening: a layer is being reopened from the history, so keep its entry.
 * - skipping: the app goes back past an entry that can't be reopened.
 * - skippingBelow: as before, but on a slow phone another sheet has opened meanwhile.
 * - closing: the user went back, and the layers above are being closed.
 */
type HistoryState = 'idle' | 'reopening' | 'skipping' | 'skippingBelow' | 'closing';
let state: HistoryState = 'idle';
let notifyMove: ((location: HistoryLocation) => void) | null = null;

const here = () => location.pathname + location.search;
const current = () => history.state as HistoryEntry | null;
const currentDepth = () => current()?.depth ?? 0;
const afterStep = (act: () => void) => (pendingActions ? void pendingActions.push(act) : act());
const entryAt = (index: number) => entries.get(backStack.entries[index]);
const isReopening = () => state === 'reopening' || state === 'skipping';
const isSkipping = () => state === 'skipping' || state === 'skippingBelow';
const isOpenHere = () => backStack.entries.some((open) => entries.get(open)?.id === current()?.id);

/** Assigns a history entry to a newly opened layer: the current one if it is unused, otherwise a new one. */
function assignEntry(index: number) {
  const isFree = currentDepth() > 0 && !isOpenHere();
  const address = currentSheet ?? currentPage;
  const entry: HistoryEntry = {
    id: Math.random(),
    pageUrl: currentPage,
    depth: currentDepth() + (isFree ? 0 : 1),
    url: address,
    hasOwnUrl: address !== (entryAt(index - 1)?.url ?? currentPage),
  };
  entries.set(backStack.entries[index], entry);
  if (isFree) history.replaceState(entry, '', address);
  else history.pushState(entry, '', address);
}

/** Returns how many entries the browser is ahead of the newest open layer. */
const depthAboveNewest = () => currentDepth() - (entryAt(backStack.size - 1)?.depth ?? 0);

function syncHistory() {
  if (pendingActions || state === 'closing') return;
  for (const index of backStack.entries.keys()) {
    const entry = entryAt(index);
    if (!entry || entry.depth > currentDepth()) assignEntry(index);
  }
  if (depthAboveNewest() > 0) setTimeout(leaveClosedEntries, REUSE_ENTRY_MS);
}

/** Goes back past the entries of closed layers. */
function leaveClosedEntries() {
  if (pendingActions || isReopening() || depthAboveNewest() <= 0) return;
  pendingActions = [];
  history.go(-depthAboveNewest());
}

/** Skips an entry that can't be reopened, and continues with the previous one. */
function skipEntry() {
  state = 'skipping';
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
  const previous = state;
  const wasSkipping = isSkipping();
  const entry = current();
  const pageUrlBelow = entry?.pageUrl ?? here();
  const isElsewhere = pageUrlBelow !== currentPage && !(entry && isOpenHere());
  state = 'closing';
  if (isElsewhere) backStack.closeAll();
  else if (!wasSkipping) closeAboveDepth(currentDepth());
  state = 'idle';
  if (!isElsewhere && (!entry || isOpenHere())) {
    // The user went back while a layer was being reopened, so cancel the reopening.
    if (previous === 'reopening') {
      currentSheet = entry?.url ?? null;
      notifyMove?.({ page: currentPage, sheet: null });
    }
    return syncHistory();
  }
  if (entry && !entry.hasOwnUrl) return skipEntry();
  currentPage = pageUrlBelow;
  currentSheet = entry?.url ?? null;
  if (currentSheet) state = 'reopening';
  notifyMove?.({ page: currentPage, sheet: currentSheet });
}

/**
 * Synchronises the browser's history with the app: one entry per page and one per open layer. Going back
 * closes the layers one by one; going forward reopens those that have a URL.
 */
export const pageHistory = {
  /** Returns the current location. */
  now(): HistoryLocation {
    const entry = current();
    return { page: entry?.pageUrl ?? here(), sheet: entry?.hasOwnUrl ? entry.url : null };
  },

  /** Returns the current location and reports later navigation by the user. */
  start(onMove: (location: HistoryLocation) => void): HistoryLocation {
    notifyMove = onMove;
    ({ page: currentPage, sheet: currentSheet } = pageHistory.now());
    state = currentSheet ? 'reopening' : 'idle';
    if (current() && !currentSheet) skipEntry();
    return { page: currentPage, sheet: currentSheet };
  },

  stop() {
    notifyMove = null;
  },

  listen() {
    const unsubscribe = backStack.watch(syncHistory);
    window.addEventListener('popstate', onPopState);
    return () => {
      unsubscribe();
      window.removeEventListener('popstate', onPopState);
    };
  },

  /** Records in the history that another page is shown below the sheets. */
  visit: (address: string, title?: string) =>
    afterStep(() => {
      if (title) document.title = title;
      if (address === currentPage) return;
      currentPage = address;
      // The user navigated on while a layer was being reopened, so cancel the reopening.
      if (state === 'reopening') {
        state = 'idle';
        currentSheet = null;
      }
      if (backStack.size > 0) return syncHistory();
      // Reuse the entry of a closed layer that had no URL of its own. Otherwise, add an entry for the page.
      const entry = current();
      if (entry && !entry.hasOwnUrl) history.replaceState(null, '', address);
      else history.pushState(null, '', address);
    }),

  /** Changes the URL of the current page. */
  replace: (address: string, title?: string) =>
    afterStep(() => {
      if (title) document.title = title;
      currentPage = address;
      if (!current()) history.replaceState(null, '', address);
    }),

  /** Updates the URL as soon as a link is opened, so that reloading a slow page opens the same link. */
  follow(address: string): HistoryLocation {
    state = isSkipping() ? 'skipping' : 'reopening';
    currentSheet = address;
    const entry: HistoryEntry = {
      id: Math.random(),
      pageUrl: currentPage,
      depth: 1,
      url: address,
      hasOwnUrl: true,
    };
    history.pushState(entry, '', address);
    return { page: currentPage, sheet: currentSheet };
  },

  /** Sets the URL of the newest open sheet that has a URL, or null if there is none. */
  nameSheet(address: string | null) {
    if (isReopening() && !address) return;
    if (state !== 'closing') state = isSkipping() ? 'skippingBelow' : 'idle';
    currentSheet = address;
    syncHistory();
  },

  /** Goes back past the history entry of a layer that can't be reopened or is no longer wanted. */
  leaveSheet() {
    if (state !== 'reopening') return;
    currentSheet = null;
    if (!pendingActions) skipEntry();
  },
};
