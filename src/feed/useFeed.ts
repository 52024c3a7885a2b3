import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useSteady } from '../core/hooks/useSteady';
import { RealtimeManager } from '../data/kit/realtimeManager';
import { resetViewerAge } from '../data/people/viewerAge';
import type { Event } from '../data/records';
import { ReelsObservers } from '../data/reels/reelsObservers';
import { useAuth } from '../shell/session/useAuth';
import { isRanked } from './filter';
import { createKeyed } from './keyed';
import { createMarks } from './marks';
import { shownEvents } from './order';
import { useFeedFilter } from './useFeedFilter';
import { useFeedList } from './useFeedList';
import { useTrending } from './useTrending';

const NO_INTERESTS: string[] = [];

/** What of an event changes while people look at it. */
const liveFields = (row: Event, known: Event): Partial<Event> => ({
  vibe_count: row.vibe_count || 0,
  going: row.going || 0,
  reaction_count: row.reaction_count || 0,
  reactions_summary: row.reactions_summary ?? known.reactions_summary,
  echo_count: row.echo_count || 0,
  here_count: row.here_count || 0,
  touchdown_count: row.touchdown_count || 0,
  match_card: row.match_card || known.match_card,
});

/** The feed's state: what is loaded, what is shown of it, and what the viewer did with it. */
export function useFeed(refreshKey: number) {
  const { user, profile, loading } = useAuth();
  const userId = user?.id ?? null;
  const isReady = !loading || !!user;
  const [marks] = useState(createMarks);
  const [follows] = useState(() => createKeyed(false));
  const narrowing = useFeedFilter();
  const { filter } = narrowing;
  const interests = profile?.interests ?? NO_INTERESTS;
  const list = useFeedList({ filter, userId, isReady, interests, refreshKey, marks, follows });
  const trending = useTrending({ userId, isReady, needsEvents: isRanked(filter.mode) });

  // Nothing of one viewer's marks is left for the next; leaving the tab is no other viewer.
  const viewer = useRef(userId);
  useEffect(() => {
    if (viewer.current === userId) return;
    viewer.current = userId;
    follows.clear();
    marks.clear();
    resetViewerAge();
  }, [userId, follows, marks]);

  useEffect(
    () =>
      ReelsObservers.subscribe('user_follow_changed', ({ userId: id, isFollowing }) => {
        marks.touch(id);
        follows.set(id, isFollowing);
      }),
    [follows, marks],
  );

  const patch = (id: string, change: (event: Event) => Partial<Event>) => {
    list.patch(id, change);
    trending.patch(id, change);
  };

  const live = useSteady({
    onInsert: list.onPosted,
    onUpdate: (row: Event) => patch(row.id, (known) => liveFields(row, known)),
  });
  const listen = useEffectEvent(() => RealtimeManager.subscribeToFeed(live.onInsert, live.onUpdate));
  useEffect(() => listen(), []);

  return {
    ...narrowing,
    userId,
    marks,
    follows,
    list,
    trending,
    patch,
    shown: shownEvents(list.events, trending.events, filter),
    find: (id: string) => [...list.events, ...trending.events].find((event) => event.id === id),
  };
}

export type Feed = ReturnType<typeof useFeed>;
