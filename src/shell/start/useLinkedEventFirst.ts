import { useEffect, useState } from 'react';
import { linkedEventId } from '../links/linkedEventId';
import { screenStack } from '../screens';

const SETTLE_MS = 2500;

/**
 * Shows a linked event before the tab below it renders:
 * - `isAlone`: until the page has settled or closed, or `giveUp` was called
 * - `isAwaited`: until the page opens
 * - `hasGoneOn`: the user has changed the tab, which ends both
 */
export function useLinkedEventFirst(hasNavigated: boolean) {
  const [isAlone, setAlone] = useState(() => linkedEventId() !== null);
  const [isLinkedEventPending, setLinkedEventPending] = useState(isAlone);
  const stopWaiting = () => {
    setAlone(false);
    setLinkedEventPending(false);
  };
  useEffect(() => {
    if (!isAlone) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const end = screenStack.watch(() => {
      const page = screenStack.get().find(({ name }) => name === 'event');
      if (!page) return stopWaiting();
      setLinkedEventPending(false);
      if (page.Screen) timer ??= setTimeout(stopWaiting, SETTLE_MS);
    });
    return () => {
      end();
      clearTimeout(timer);
    };
  }, [isAlone]);
  return { isAlone: isAlone && !hasNavigated, isAwaited: isLinkedEventPending && !hasNavigated, stopWaiting };
}
