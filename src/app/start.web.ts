import { replaceStaticShell } from '../core/staticShell';
import { browserStore } from '../core/store/browserStore';
import { QueryCache } from '../data/kit/queryCache';
import { NetworkMonitor } from '../device/network/networkMonitor';
import { forwardOrphanedTouches } from '../device/orphanedTouches.web';
import { prefetchFirstPage } from '../shell/start/prewarmSections';
import { pauseOffscreenAnimations } from '../ui/motion/pauseOffscreenAnimations.web';
import { App } from './App';

// By the package's front door all that it knows of phones would come along.
const { default: registerRootComponent } = require('expo/src/launch/registerRootComponent.web');

/** How long the page itself says that the app is opening, before the app comes without events. */
const EVENTS_TIMEOUT_MS = 400;

/**
 * By then something of the app stands, whatever it is. A slow phone may still wait for the page of an event: whoever reads
 * it meanwhile would be thrown back to its top, and a tap be lost.
 */
const SHELL_TIMEOUT_MS = location.pathname.startsWith('/event/') ? 12_000 : 4000;

/** By then nobody waits for anything of the start. */
const CACHE_DELAY_MS = 8000;
const VISITED_KEY = 'zuzez_visited';

// What the page has read for its own first picture need not be read again.
for (const [key, value] of Object.entries(globalThis.opening?.known ?? {})) QueryCache.set(key, value);
const events = prefetchFirstPage();
const timeout = new Promise((resolve) => setTimeout(resolve, EVENTS_TIMEOUT_MS));
// A module runs when it is first named: this one while the events are on their way.
const Root = App;
forwardOrphanedTouches();
pauseOffscreenAnimations();
/** Caches the files for a start without signal; retries with growing pauses, since the visit may begin in a dead spot. */
const cacheWithRetry = (rest: number): unknown =>
  import('../device/offlineApp.web')
    .then(({ cacheApp }) => cacheApp())
    .catch(() => setTimeout(cacheWithRetry, rest, 2 * rest));
/** The files are 366 KB: a first visit on a metered connection, which may stay the only one, doesn't pay for them. */
const scheduleCaching = async () => {
  const isReturning = !!browserStore.get(VISITED_KEY);
  browserStore.set(VISITED_KEY, '1');
  if (isReturning || (await NetworkMonitor.isUnmetered()))
    setTimeout(cacheWithRetry, CACHE_DELAY_MS, CACHE_DELAY_MS);
};
const startApp = () => {
  registerRootComponent(Root);
  setTimeout(replaceStaticShell, SHELL_TIMEOUT_MS);
  void scheduleCaching();
};
Promise.race([events, timeout]).then(startApp, startApp);
