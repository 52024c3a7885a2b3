import { useRef } from 'react';
import { backendClient } from '../core/backend/backendClient';
import { callRead } from '../core/backend/requests';
import type { Touchdown } from '../eventkit/card/props';
import { cardState } from './cardState';

/** Reads who has touched down at an event, once for each; a read that failed may be repeated. */
export function useCheckins() {
  const asked = useRef(new Set<string>());
  return async (eventId: string) => {
    if (asked.current.has(eventId)) return;
    asked.current.add(eventId);
    const rows = await callRead('Feed.checkins', () =>
      backendClient.rpc('event_presence', { p_event_id: eventId }),
    );
    if (rows) cardState.change(eventId, { checkins: rows as unknown as Touchdown[] });
    else asked.current.delete(eventId);
  };
}
