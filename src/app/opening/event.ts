/*
 * Renders one event to static HTML, puts it on screen through `cover`, and publishes the event and
 * an `end` callback in `globalThis.opening`. Loading the module also runs `start`, which does this
 * by itself for an early response in a narrow window. When `feed.ts` imports it after a tap,
 * `earlyRequests` is already undefined, so `start` returns at once.
 */
import { normalizeEvent } from '../../data/events/normalizeEvent';
import { queryKey } from '../../data/kit/cacheKeys';
import type { Event } from '../../data/records';
import { registerScreens } from '../../shell/screens';
import { BREAKPOINT } from '../../theme';
import { screens } from '../screens';
import { cover, isAppLoading, read } from './cover';
import { jsx, renderToHtml } from './plain/react';
import { CLOSE_LABEL, SCROLLER_ID, StaticEventPage } from './StaticEventPage';

/**
 * Shows a linked event while the app loads. `feed.ts` also calls it for a tapped card; `onClose` then returns
 * whether it went back to the feed.
 */
export function show(userId: string | null, event: Event, onClose?: () => boolean) {
  const { box, dismiss, remove } = cover(renderToHtml(jsx(StaticEventPage, { userId, event })), (label) => {
    // Returning false leaves the tap pending, so `dismiss` repeats it in the app. Only a close
    // that `onClose` has handled ends here.
    if (label !== CLOSE_LABEL || !onClose?.()) return false;
    remove();
    return true;
  });
  const text = box.querySelector(`#${SCROLLER_ID}`)!;
  globalThis.opening = {
    cachedData: { ...globalThis.opening?.cachedData, [queryKey('event', event.id)]: event },
    async end(taker) {
      globalThis.opening = undefined;
      // Read the scroll position before `dismiss`, because a removed element has none.
      if (taker) taker.scrollTop = text.scrollTop;
      await dismiss();
    },
  };
}

/** Preloads the code of the real event page. */
function fetchPage() {
  const { content } = document.querySelector<HTMLMetaElement>('meta[name=event-code]')!;
  for (const href of content.split(' '))
    document.head.append(
      Object.assign(document.createElement('link'), { rel: 'preload', as: 'script', href }),
    );
}

async function start() {
  const early = globalThis.earlyRequests;
  if (!early || innerWidth >= BREAKPOINT.wide) return;
  const [row] = (await read(Object.values(early.responses)[0])) ?? [];
  // Check this after the wait: the app may have rendered in the meantime.
  if (!row || !isAppLoading()) return;
  globalThis.earlyRequests = undefined;
  show(early.userId, normalizeEvent(row));
}

registerScreens(screens);
fetchPage();
start().catch((error) => console.error('[Opening]', error));
