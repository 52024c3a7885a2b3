import { takeOver } from '../core/takeOver';
import { QueryCache } from '../data/kit/queryCache';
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

// What the page has read for its own first picture need not be read again.
for (const [key, value] of Object.entries(globalThis.opening?.known ?? {})) QueryCache.set(key, value);
const events = askFirstPage();
const patience = new Promise((resolve) => setTimeout(resolve, PATIENCE_MS));
// A module runs when it is first named: this one while the events are on their way.
const Root = App;
followTouches();
restUnseen();
/** A first visit may begin in a dead spot: what it needs for a start without signal is asked for until it comes, less and less often. */
const keep = (rest: number): unknown =>
  import('../device/keptApp.web')
    .then(({ keepApp }) => keepApp())
    .catch(() => setTimeout(keep, rest, 2 * rest));
const open = () => {
  registerRootComponent(Root);
  setTimeout(takeOver, STANDS_MS);
  setTimeout(keep, RESTS_MS, RESTS_MS);
};
Promise.race([events, patience]).then(open, open);
