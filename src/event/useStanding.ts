import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { type EventStanding, readEventStanding } from '../data/events/eventStanding';
import { ReelsObservers } from '../data/reels/reelsObservers';

const STRANGER: EventStanding = {
  answer: null,
  isVibed: false,
  isFollowing: false,
  isHere: false,
  hasReminder: false,
};

/** How the viewer stands to the event, and how to change that on screen. */
export function useStanding(eventId: string, userId: string | null, organiserId: string | null | undefined) {
  const [standing, setStanding] = useState(STRANGER);
  const newest = useRef(STRANGER);
  /** What was tapped since the running read began: the tap knows better. */
  const tapped = useRef<Partial<EventStanding>>({});
  const start = useLatest();

  const put = (next: EventStanding) => {
    newest.current = next;
    setStanding(next);
  };
  const change = (fields: Partial<EventStanding>) => {
    tapped.current = { ...tapped.current, ...fields };
    put({ ...newest.current, ...fields });
  };

  const reload = async () => {
    if (!userId) return;
    const isLatest = start();
    tapped.current = {};
    const stored = await readEventStanding(eventId, userId);
    if (stored && isLatest()) put({ ...stored, ...tapped.current });
  };

  const onViewer = useEffectEvent(() => {
    start();
    put(STRANGER);
    void reload();
  });
  useEffect(() => onViewer(), [eventId, userId]);

  const onFollow = useEffectEvent((isFollowing: boolean) => change({ isFollowing }));
  useEffect(
    () =>
      ReelsObservers.subscribe('user_follow_changed', (follow) => {
        if (follow.userId === organiserId) onFollow(follow.isFollowing);
      }),
    [organiserId],
  );

  return {
    standing,
    /** Also right in the middle of a tap's work. */
    now: () => newest.current,
    change,
    reload,
  };
}
