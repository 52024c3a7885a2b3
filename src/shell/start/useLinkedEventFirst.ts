import { useEffect, useState } from 'react';
import { linkedEventId } from '../links/linkedEventId';
import { screenStack } from '../screens';

const SETTLE_MS = 2500;

/**
 * Who comes by a link to an event sees that first: `isAlone` until its page has come to rest or is closed, or until
 * `giveUp` says that there is none. The tab below it is drawn then, or at once for whoever `hasGoneOn` to one.
 * `isAwaited` until the page opens.
 */
export function useLinkedEventFirst(hasGoneOn: boolean) {
  const [isAlone, setAlone] = useState(() => linkedEventId() !== null);
  const [isAwaited, setAwaited] = useState(isAlone);
  const giveUp = () => {
    setAlone(false);
    setAwaited(false);
  };
  useEffect(() => {
    if (!isAlone) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const end = screenStack.watch(() => {
      const page = screenStack.get().find(({ name }) => name === 'event');
      if (!page) return giveUp();
      setAwaited(false);
      if (page.Screen) timer ??= setTimeout(giveUp, SETTLE_MS);
    });
    return () => {
      end();
      clearTimeout(timer);
    };
  }, [isAlone]);
  return { isAlone: isAlone && !hasGoneOn, isAwaited: isAwaited && !hasGoneOn, giveUp };
}
