import type { Event } from '../../data/records';

const MAX_POST_AGE_MS = 120_000;

/**
 * Keeps events that were posted while the feed is open, because pages requested earlier don't contain them.
 */
export function createRecentPosts() {
  let recentPosts: { event: Event; postedAt: number; isOwn: boolean }[] = [];
  const remove = (id: string) => {
    recentPosts = recentPosts.filter(({ event }) => event.id !== id);
  };
  return {
    /** The realtime update about the user's own event may come before or after the form reports it. */
    add(event: Event, isOwn: boolean) {
      const wasOwn = recentPosts.some((arrival) => arrival.isOwn && arrival.event.id === event.id);
      remove(event.id);
      recentPosts = [{ event, postedAt: Date.now(), isOwn: isOwn || wasOwn }, ...recentPosts];
    },
    remove,
    /**
     * Returns the posts to add to a page: the user's own from the last two minutes, and others posted after
     * the request.
     */
    missingIn(page: Event[], askedAt: number) {
      recentPosts = recentPosts.filter(({ postedAt }) => Date.now() - postedAt <= MAX_POST_AGE_MS);
      const events = (all: typeof recentPosts) =>
        all.map(({ event }) => page.find(({ id }) => id === event.id) ?? event);
      return {
        own: events(recentPosts.filter(({ isOwn }) => isOwn)),
        others: events(recentPosts.filter(({ isOwn, postedAt }) => !isOwn && postedAt >= askedAt)),
      };
    },
  };
}
