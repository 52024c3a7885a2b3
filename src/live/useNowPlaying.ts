import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { readTonight } from '../data/events/feeds/tonight';
import type { NowPlayingEntry } from '../data/events/night/nowPlaying';
import { EventCache } from '../data/kit/twoLevelCache';
import { useBackOnline } from '../device/network/useBackOnline';
import { useEventNews } from '../eventkit/useEventNews';

interface Shown {
  eventId: string;
  entry: NowPlayingEntry | null;
  /** Nobody says that it is still on. */
  isLastKnown?: boolean;
}

/** Who is on, at once on a second visit, and from then on as it changes. */
export function useNowPlaying(eventId: string, userId: string | null) {
  const [shown, setShown] = useState<Shown | null>(null);
  const start = useLatest();

  const load = async () => {
    const isLatest = start();
    const show = (entry: NowPlayingEntry | null, isLastKnown = false) =>
      isLatest() && setShown({ eventId, entry, isLastKnown });
    const kept = await EventCache.getNowPlaying<NowPlayingEntry>(eventId);
    if (kept) show(kept);
    const entry = await readTonight(eventId, userId, 'playing');
    if (!isLatest()) return;
    if (entry === undefined) return void show(await EventCache.getNowPlayingStale(eventId), true);
    show(entry);
    void EventCache.saveNowPlaying(eventId, entry);
  };
  const onEvent = useEffectEvent(load);
  useEffect(() => void onEvent(), [eventId]);
  useBackOnline(() => {
    if (shown?.isLastKnown) void load();
  });

  useEventNews(
    eventId,
    'playing',
    () => void load(),
    ({ entry }) => {
      start();
      setShown({ eventId, entry });
      void EventCache.saveNowPlaying(eventId, entry);
      return true;
    },
  );
  return shown?.eventId === eventId ? shown : null;
}
