const AFTER_MS = 1200;

let warmed = false;

/** Fills the caches of the first screens once for the app run. */
export function prewarmSections({ userId }: { userId?: string | null } = {}) {
  if (warmed) return;
  warmed = true;
  setTimeout(() => void warm(userId ?? null).catch(() => {}), AFTER_MS);
}

async function warm(userId: string | null) {
  const [{ FeedManager }, { TrendingManager }, { ReelsRepository }] = await Promise.all([
    import('../../data/feedManager'),
    import('../../data/trendingManager'),
    import('../../data/reelsRepository'),
  ]);
  // The feed opens in this mode.
  const request = { page: 0, mode: 'upcoming', category: 'all', query: '', userId };
  await Promise.allSettled([
    FeedManager.fetchPage(request),
    TrendingManager.fetch(8),
    ReelsRepository.getReelsFeed({ tab: 'foryou', userId: userId ?? undefined }),
  ]);
}

/** Lets the next call warm again. */
export function resetPrewarm() {
  warmed = false;
}
