import { replaceStaticShell } from '../core/staticShell';
import { browserStore } from '../core/store/browserStore';
import { QueryCache } from '../data/kit/queryCache';
import { NetworkMonitor } from '../device/network/networkMonitor';
import { forwardOrphanedTouches } from '../device/orphanedTouches.web';
import { prefetchFirstPage } from '../shell/start/prewarmSections';
import { pauseOffscreenAnimations } from '../ui/motion/pauseOffscreenAnimations.web';
import { App } from './App';

// Import the web file directly: the package's entry point would add its native code to the bundle.
const { default: registerRootComponent } = require('expo/src/launch/registerRootComponent.web');

/** Maximum wait for the first events before the app renders without them. */
const EVENTS_TIMEOUT_MS = 400;

/**
 * Time after which the static shell is removed even if the app has rendered nothing to replace it. Event
 * pages need longer on slow phones; removing the shell too early would lose the scroll position and taps.
 */
const SHELL_TIMEOUT_MS = location.pathname.startsWith('/event/') ? 12_000 : 4000;

/** Delays caching until startup has finished. */
const CACHE_DELAY_MS = 8000;
const VISITED_KEY = 'zuzez_visited';

// Reuse the data that the static shell has read.
for (const [key, value] of Object.entries(globalThis.opening?.cachedData ?? {})) QueryCache.set(key, value);
const events = prefetchFirstPage();
const timeout = new Promise((resolve) => setTimeout(resolve, EVENTS_TIMEOUT_MS));
// Metro runs a module on first access. Do that here, while the events load.
const Root = App;
forwardOrphanedTouches();
pauseOffscreenAnimations();
/** Caches the app's files for offline starts. Retries with growing delays, since the connection may drop. */
const cacheWithRetry = (delayMs: number): unknown =>
  import('../device/offlineApp.web')
    .then(({ cacheApp }) => cacheApp())
    .catch(() => setTimeout(cacheWithRetry, delayMs, 2 * delayMs));
/**
 * Caches the app's files (366 KB) after startup, except on a first visit with a metered connection, since the
 * user may not return.
 */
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
