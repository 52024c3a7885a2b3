/*
 * Shows what is playing at an event from the cache first and then from the server, and keeps it
 * current through broadcasts. Answers are stored with their event id and saved to the cache. If
 * the read fails, an older cached entry is shown and flagged, and coming back online triggers
 * another load.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { readEventTonight } from '../data/events/feeds/eventTonight';
import type { NowPlayingEntry } from '../data/events/night/nowPlaying';
import { EventCache } from '../data/kit/twoLevelCache';
import { useWhenOnline } from '../device/network/useWhenOnline';
import { useEventBroadcasts } from '../eventkit/useEventBroadcasts';

interface NowPlayingState {
  eventId: string;
  entry: NowPlayingEntry | null;
  /** Cached entry that may be outdated. */
  isLastKnown?: boolean;
}

/** Returns the current act with live updates. A cached one is shown first. */
export function useNowPlaying(eventId: string, userId: string | null) {
  const [nowPlaying, setNowPlaying] = useState<NowPlayingState | null>(null);
  const start = useLatest();

  const load = async () => {
    const isLatest = start();
    const show = (entry: NowPlayingEntry | null, isLastKnown = false) =>
      isLatest() && setNowPlaying({ eventId, entry, isLastKnown });
    const cachedEntry = await EventCache.getNowPlaying<NowPlayingEntry>(eventId);
    if (cachedEntry) show(cachedEntry);
    const entry = await readEventTonight(eventId, userId, 'playing');
    if (!isLatest()) return;
    // Undefined means the read failed. Null is a real answer, that nothing is playing, and is
    // shown and saved like an entry.
    if (entry === undefined) return void show(await EventCache.getNowPlayingStale(eventId), true);
    show(entry);
    void EventCache.saveNowPlaying(eventId, entry);
  };
  const onEventChange = useEffectEvent(load);
  useEffect(() => void onEventChange(), [eventId]);
  useWhenOnline(() => {
    if (nowPlaying?.isLastKnown) void load();
  });

  useEventBroadcasts(
    eventId,
    'playing',
    () => void load(),
    ({ entry }) => {
      // Begins a new turn so that a load still running can't overwrite this newer entry.
      start();
      setNowPlaying({ eventId, entry });
      void EventCache.saveNowPlaying(eventId, entry);
      return true;
    },
  );
  // Hides the previous event's entry until the new one has its own.
  return nowPlaying?.eventId === eventId ? nowPlaying : null;
}
