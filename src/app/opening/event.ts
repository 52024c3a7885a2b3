import { normalizeEvent } from '../../data/events/normalizeEvent';
import { keyOf } from '../../data/kit/cacheKeys';
import type { Event } from '../../data/records';
import { setDoors } from '../../shell/doors';
import { BREAKPOINT } from '../../theme';
import { doors } from '../doors';
import { cover, isAppAway, read } from './cover';
import { CLOSE, OpeningEvent, SCROLLER } from './OpeningEvent';
import { jsx, written } from './plain/react';

/**
 * Shows the event of a link while the app's code is on its way, as `feed.ts` shows the first events. From there it is
 * fetched for a tap on a card, and `onClose` answers whether there is a way back.
 */
export function show(userId: string | null, event: Event, onClose?: () => boolean) {
  const { box, leave, remove } = cover(written(jsx(OpeningEvent, { userId, event })), (label) => {
    if (label !== CLOSE || !onClose?.()) return false;
    remove();
    return true;
  });
  const text = box.querySelector(`#${SCROLLER}`)!;
  globalThis.opening = {
    known: { ...globalThis.opening?.known, [keyOf('event', event.id)]: event },
    async end(taker) {
      globalThis.opening = undefined;
      if (taker) taker.scrollTop = text.scrollTop;
      await leave();
    },
  };
}

/** The page that takes over is on its way too. */
function fetchPage() {
  const { content } = document.querySelector<HTMLMetaElement>('meta[name=event-code]')!;
  for (const href of content.split(' '))
    document.head.append(
      Object.assign(document.createElement('link'), { rel: 'preload', as: 'script', href }),
    );
}

async function open() {
  const ahead = globalThis.askedAhead;
  if (!ahead || innerWidth >= BREAKPOINT.wide) return;
  const [row] = (await read(Object.values(ahead.answers)[0])) ?? [];
  if (!row || !isAppAway()) return;
  globalThis.askedAhead = undefined;
  show(ahead.userId, normalizeEvent(row));
}

setDoors(doors);
fetchPage();
open().catch((error) => console.error('[Opening]', error));
