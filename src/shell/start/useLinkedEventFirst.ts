import { useEffect, useState } from 'react';
import { linkedEventId } from '../links/linkedEventId';
import { screenStack } from '../screens';

const SETTLE_MS = 2500;

/**
 * Shows a linked event before the tabs render. Returns
 * - `defersTabs`: true until the event page has settled or closed, or `stopWaiting` was called
 * - `isLinkedEventPending`: true until the event page opens
 *
 * Both become false when the user changes the tab (`hasNavigated`).
 */
export function useLinkedEventFirst(hasNavigated: boolean) {
  const [defersTabs, setDefersTabs] = useState(() => linkedEventId() !== null);
  const [isLinkedEventPending, setLinkedEventPending] = useState(defersTabs);
  const stopWaiting = () => {
    setDefersTabs(false);
    setLinkedEventPending(false);
  };
  useEffect(() => {
    if (!defersTabs) return;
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
  }, [defersTabs]);
  return {
    defersTabs: defersTabs && !hasNavigated,
    isLinkedEventPending: isLinkedEventPending && !hasNavigated,
    stopWaiting,
  };
}
