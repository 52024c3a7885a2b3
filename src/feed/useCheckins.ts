import { useRef } from 'react';
import { backendClient } from '../core/backend/backendClient';
import { callRead } from '../core/backend/requests';
import type { Touchdown } from '../eventkit/card/props';
import type { MarksStore } from './marks';

/** Reads who has touched down at an event, once for each; a read that failed may be repeated. */
export function useCheckins(marks: MarksStore) {
  const asked = useRef(new Set<string>());
  return async (eventId: string) => {
    if (asked.current.has(eventId)) return;
    asked.current.add(eventId);
    const rows = await callRead('Feed.checkins', () =>
      backendClient
        .from('live_checkins')
        .select('*, profiles(username, avatar_url, city)')
        .eq('event_id', eventId)
        .order('checked_in_at', { ascending: false }),
    );
    if (!rows) asked.current.delete(eventId);
    marks.change(eventId, { checkins: (rows ?? []) as Touchdown[] });
  };
}
