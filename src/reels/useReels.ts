/*
 * Keeps one reel feed for a screen. The request state (tab, hashtag, opened link, `refreshKey`)
 * forms the subject and the reader handed to `usePages`, so replacing the request starts a new
 * list. Once that list is ready, an effect moves the deck to the starting reel, and from then on
 * the deck's index decides when another page is fetched. Likes, saves, follows and blocks
 * announced through `ReelsObservers` are applied to the loaded rows in place. State that is set
 * during render sits behind a comparison, without which the render would loop.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useNow } from '../core/hooks/useMinute';
import { showToast } from '../core/toast';
import { filterByViewerAge } from '../data/events/contentRating';
import { queryKey } from '../data/kit/cacheKeys';
import { ReelsObservers } from '../data/kit/observers';
import { type PageRequest, usePages } from '../data/kit/usePages';
import { loadViewerAge, viewerAgeSync } from '../data/people/viewerAge';
import { type Reel, ReelsRepository, type ReelsTab } from '../data/reels/reelsRepository';
import { useAuth } from '../shell/session/useAuth';
import { useDeckPosition } from './useDeckPosition';
import { useLiveReels } from './useLiveReels';

export const REELS_ERROR_TEXT = 'Could not reach the reels service. Pull to retry.';

const PAGE_SIZE = 30;
/** Fetch the next page when this many reels remain. */
const PREFETCH_REMAINING = 5;

/** Determines the list. A new `refreshKey` refetches it, even if the other values are equal. */
interface ReelsRequest {
  tab: ReelsTab;
  /** Includes the "#". */
  hashtag: string | null;
  /** Reel of an opened link; the list starts with it. */
  sharedReelId: string | null;
  refreshKey: number;
}

/**
 * The viewer's own reels pass whatever the age; others go through the shared filter one at a time,
 * as a list of one.
 */
const isAllowedForAge = (age: number | null) => (reel: Reel) =>
  !!reel.profiles?.is_mine || filterByViewerAge([reel], age).length > 0;

/** The reel list and the position in it. */
export function useReels({
  initialReelId,
  onInitialReelHandled,
}: {
  initialReelId: string | null;
  onInitialReelHandled: () => void;
}) {
  const { user, loading } = useAuth();
  const userId = user?.id ?? null;
  const age = useNow((now) => viewerAgeSync(userId, now));
  const [request, setRequest] = useState<ReelsRequest>({
    tab: 'foryou',
    hashtag: null,
    sharedReelId: initialReelId,
    refreshKey: 0,
  });
  const { tab, hashtag, sharedReelId, refreshKey } = request;
  // Drops the shared reel unless `next` names one. `refreshKey` comes last and counts up from the
  // latest state, so two changes in one batch still add 2.
  const change = (next: Partial<ReelsRequest>) =>
    setRequest((now) => ({ ...now, sharedReelId: null, ...next, refreshKey: now.refreshKey + 1 }));
  const [link, setLink] = useState(initialReelId);
  // Follows the prop during render. When the parent clears the id, only `link` changes: the
  // request keeps its `sharedReelId`, so the list on screen isn't refetched.
  if (link !== initialReelId) {
    setLink(initialReelId);
    if (initialReelId) change({ tab: 'foryou', hashtag: null, sharedReelId: initialReelId });
  }

  /** Reel that was visible before the user signed in; restored afterwards. */
  const [signedOutReelId, setSignedOutReelId] = useState<string | null>(null);
  // An opened link wins over the reel remembered from before sign-in, which counts only once there
  // is a user.
  const start = link ?? (userId && signedOutReelId);

  const read = async ({ size, after }: PageRequest<Reel>) => {
    // `sharedReelId` outlasts `link`, so a refresh still puts the shared reel in the list. Later
    // pages have `after` set and skip the extra request.
    const first = sharedReelId ?? start;
    // The age isn't used from this result, but the page waits for it, and a rejection of any of
    // the three calls rejects the whole read.
    const [rows, linked] = await Promise.all([
      ReelsRepository.getReelsFeed({ tab, hashtag, size, after }),
      first && !after ? ReelsRepository.getReels([first]) : [],
      loadViewerAge(userId),
    ]);
    // A linked reel that the page already contains stays where it is; adding it again would give
    // two rows with the same id.
    const missing = linked?.filter(({ id }) => !rows?.some((row) => row.id === id)) ?? [];
    return rows && [...missing, ...rows];
  };
  // Null until the session is known, so no list is keyed to "anon" for someone who turns out to be
  // signed in.
  const subject = loading ? null : queryKey('reels', userId ?? 'anon', tab, `${hashtag ?? ''} ${refreshKey}`);
  const pages = usePages<Reel>(subject, read, {
    size: PAGE_SIZE,
    maxRows: 3 * PAGE_SIZE,
    isCached: true,
    isVisible: isAllowedForAge(age),
  });
  const { rows, state, hasMore } = pages;
  const deckPosition = useDeckPosition(rows);
  // Pulling down asks for something new, so the refreshed list is shown from its start.
  const [wasRefreshing, setWasRefreshing] = useState(false);
  // Acts on the change from refreshing to not refreshing, and only if the list is ready and has a
  // row to go to.
  if (pages.isRefreshing !== wasRefreshing) {
    setWasRefreshing(pages.isRefreshing);
    if (!pages.isRefreshing && state === 'ready' && rows[0]) deckPosition.goTo(rows[0].id);
  }
  const reel = rows[deckPosition.index] as Reel | undefined;
  // Comparing ids first means that the state is set once per reel shown.
  if (!userId && reel && reel.id !== signedOutReelId) setSignedOutReelId(reel.id);

  const isRead = state === 'ready';
  // A missing link gets a toast, while a missing remembered reel is dropped silently. Both are
  // cleared either way, so a later list doesn't jump back to them.
  const startList = useEffectEvent(() => {
    if (!start) return;
    if (rows.some(({ id }) => id === start)) deckPosition.goTo(start);
    else if (link) showToast('This reel is gone, or not shared with you.');
    if (link) onInitialReelHandled();
    setSignedOutReelId(null);
  });
  useEffect(() => {
    if (isRead) startList();
  }, [subject, isRead]);

  // With 30 rows loaded, this turns true at index 25, as 30 - 25 = 5. The effect also depends on
  // the row count, so it asks again if a new page still leaves the deck near the end.
  const isNearEnd = hasMore && rows.length - deckPosition.index <= PREFETCH_REMAINING;
  const loadMore = useEffectEvent(pages.more);
  useEffect(() => {
    if (isNearEnd) loadMore();
  }, [isNearEnd, rows.length]);

  const hasFailed = state === 'error';
  useEffect(() => {
    if (hasFailed) showToast(`Could not load reels — ${REELS_ERROR_TEXT}`, 'error');
  }, [hasFailed]);

  useLiveReels({ tab, hashtag, isRead, onArrive: pages.addNew });

  /** A refetch returns only the first page, so remove the blocked person's reels locally. */
  const removePerson = useEffectEvent((person: string) => {
    // Moves the deck before removing anything. The search starts at the current reel, so the deck
    // stays there if that reel is by someone else.
    const stays = ({ user_id }: Reel) => user_id !== person;
    const next = rows.slice(deckPosition.index).find(stays);
    if (next) deckPosition.goTo(next.id);
    for (const reel of rows) if (!stays(reel)) pages.remove(reel.id);
  });
  const changeEach = useEffectEvent(pages.change);
  useEffect(() => {
    // Reels that don't match are returned as the same object. For likes, the match also requires a
    // different `_liked`, so a repeated announcement can't count twice; a count of 0 stays 0 after
    // an unlike.
    const each = (matches: (reel: Reel) => boolean, next: (reel: Reel) => Partial<Reel>) =>
      changeEach((reel) => (matches(reel) ? { ...reel, ...next(reel) } : reel));
    const cleanups = [
      ReelsObservers.subscribe('reel_liked_changed', ({ reelId, isLiked }) =>
        each(
          ({ id, _liked }) => id === reelId && _liked !== isLiked,
          ({ like_count }) => ({ _liked: isLiked, like_count: Math.max(0, like_count + (isLiked ? 1 : -1)) }),
        ),
      ),
      ReelsObservers.subscribe('reel_saved_changed', ({ reelId, isSaved }) =>
        each(
          ({ id }) => id === reelId,
          () => ({ _saved: isSaved }),
        ),
      ),
      ReelsObservers.subscribe('user_block_changed', ({ userId: person, isBlocked }) => {
        if (isBlocked) removePerson(person);
      }),
      ReelsObservers.subscribe('user_follow_changed', ({ userId: followed, isFollowing }) =>
        each(
          ({ user_id }) => user_id === followed,
          () => ({ _following: isFollowing }),
        ),
      ),
    ];
    return () => {
      for (const end of cleanups) end();
    };
  }, []);

  return {
    pages,
    deckPosition,
    reel,
    tab,
    hashtag,
    /** Shows a tab; selecting the current one refetches it. */
    showTab: (next: ReelsTab) => change({ tab: next }),
    showHashtag: (next: string | null) => change({ hashtag: next }),
  };
}
