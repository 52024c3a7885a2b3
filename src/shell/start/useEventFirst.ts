import { useEffect, useState } from 'react';
import { openDoors } from '../doors';
import { linkedEvent } from '../links/linkedEvent';

const REST_MS = 2500;

/**
 * Who comes by a link to an event sees that first: `isAlone` until its page has come to rest or is closed, or until
 * `giveUp` says that there is none. The tab below it is drawn then, or at once for whoever `hasGoneOn` to one.
 * `isAwaited` until the page opens.
 */
export function useEventFirst(hasGoneOn: boolean) {
  const [isAlone, setAlone] = useState(() => linkedEvent() !== null);
  const [isAwaited, setAwaited] = useState(isAlone);
  const giveUp = () => {
    setAlone(false);
    setAwaited(false);
  };
  useEffect(() => {
    if (!isAlone) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const end = openDoors.watch(() => {
      const page = openDoors.get().find(({ name }) => name === 'event');
      if (!page) return giveUp();
      setAwaited(false);
      if (page.Screen) timer ??= setTimeout(giveUp, REST_MS);
    });
    return () => {
      end();
      clearTimeout(timer);
    };
  }, [isAlone]);
  return { isAlone: isAlone && !hasGoneOn, isAwaited: isAwaited && !hasGoneOn, giveUp };
}
