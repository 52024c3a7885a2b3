import { useEffect, useState } from 'react';
import { openDoors } from '../doors';
import { linkedEvent } from '../links/linkedEvent';

const REST_MS = 2500;

/**
 * Who comes by a link to an event sees that first: `isAlone` until its page has come to rest or is closed, or until
 * `giveUp` says that there is none. The tab below it is drawn then.
 */
export function useEventFirst() {
  const [isAlone, setAlone] = useState(() => linkedEvent() !== null);
  const giveUp = () => setAlone(false);
  useEffect(() => {
    if (!isAlone) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const end = openDoors.watch(() => {
      const page = openDoors.get().find(({ name }) => name === 'event');
      if (!page) return giveUp();
      if (page.Screen) timer ??= setTimeout(giveUp, REST_MS);
    });
    return () => {
      end();
      clearTimeout(timer);
    };
  }, [isAlone]);
  return { isAlone, giveUp };
}
