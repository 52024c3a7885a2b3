import { OwnEvents } from '../../data/events/ownEvents';
import { keyOf } from '../../data/kit/cacheKeys';
import { usePages } from '../../data/kit/usePages';
import { eventStore } from '../../eventkit/eventStore';
import type { OwnSection } from '../../shell/slots';

/** One of the person's lists of events, in step with every other screen that shows them. */
export function useOwnEvents(list: keyof typeof OwnEvents, { userId, turn }: OwnSection) {
  return usePages(
    keyOf('own_list', userId, list),
    async (from, to) => {
      const askedAt = Date.now();
      const page = await OwnEvents[list](userId, from, to);
      if (page) eventStore.learn(page.rows, askedAt);
      return page;
    },
    turn,
  );
}
