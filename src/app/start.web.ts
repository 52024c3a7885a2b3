import { browserStore } from '../core/store/browserStore';
import { takeOver } from '../core/takeOver';
import { QueryCache } from '../data/kit/queryCache';
import { NetworkMonitor } from '../device/network/networkMonitor';
import { followTouches } from '../device/touches.web';
import { askFirstPage } from '../shell/start/prewarmSections';
import { restUnseen } from '../ui/motion/restUnseen.web';
import { App } from './App';

// By the package's front door all that it knows of phones would come along.
const { default: registerRootComponent } = require('expo/src/launch/registerRootComponent.web');

/** How long the page itself says that the app is opening, before the app comes without events. */
const PATIENCE_MS = 400;

/**
 * By then something of the app stands, whatever it is. A slow phone may still wait for the page of an event: whoever reads
 * it meanwhile would be thrown back to its top, and a tap be lost.
 */
const STANDS_MS = location.pathname.startsWith('/event/') ? 12_000 : 4000;

/** By then nobody waits for anything of the start. */
const RESTS_MS = 8000;
const VISITED_KEY = 'zuzez_visited';

// What the page has read for its own first picture need not be read again.
for (const [key, value] of Object.entries(globalThis.opening?.known ?? {})) QueryCache.set(key, value);
const events = askFirstPage();
const patience = new Promise((resolve) => setTimeout(resolve, PATIENCE_MS));
// A module runs when it is first named: this one while the events are on their way.
const Root = App;
followTouches();
restUnseen();
/** Caches the files for a start without signal; retries with growing pauses, since the visit may begin in a dead spot. */
const keep = (rest: number): unknown =>
  import('../device/keptApp.web')
    .then(({ keepApp }) => keepApp())
    .catch(() => setTimeout(keep, rest, 2 * rest));
/** The files are 366 KB: a first visit on a metered connection, which may stay the only one, doesn't pay for them. */
const keepLater = async () => {
  const isReturning = !!browserStore.get(VISITED_KEY);
  browserStore.set(VISITED_KEY, '1');
  if (isReturning || (await NetworkMonitor.isUnmetered())) setTimeout(keep, RESTS_MS, RESTS_MS);
};
const open = () => {
  registerRootComponent(Root);
  setTimeout(takeOver, STANDS_MS);
  void keepLater();
};
Promise.race([events, patience]).then(open, open);
