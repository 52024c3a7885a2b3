import type { Event } from '../../data/records';

const MAX_POST_AGE_MS = 120_000;

/**
 * Keeps events that were posted while the feed is open, because pages requested earlier don't contain them.
 */
export function createRecentPosts() {
  let recent: { event: Event; at: number; isOwn: boolean }[] = [];
  const remove = (id: string) => {
    recent = recent.filter(({ event }) => event.id !== id);
  };
  return {
    /** The realtime update about one's own event may come before or after the form reports it. */
    add(event: Event, isOwn: boolean) {
      const wasOwn = recent.some((arrival) => arrival.isOwn && arrival.event.id === event.id);
      remove(event.id);
      recent = [{ event, at: Date.now(), isOwn: isOwn || wasOwn }, ...recent];
    },
    remove,
    /**
     * Returns the posts to add to a page: the user's own from the last two minutes, and others posted after
     * the request.
     */
    missingIn(page: Event[], askedAt: number) {
      recent = recent.filter(({ at }) => Date.now() - at <= MAX_POST_AGE_MS);
      const events = (all: typeof recent) =>
        all.map(({ event }) => page.find(({ id }) => id === event.id) ?? event);
      return {
        own: events(recent.filter(({ isOwn }) => isOwn)),
        others: events(recent.filter(({ isOwn, at }) => !isOwn && at >= askedAt)),
      };
    },
  };
}
