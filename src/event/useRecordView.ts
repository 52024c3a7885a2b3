import { useEffect, useEffectEvent, useRef } from 'react';
import { track } from '../core/backend/usage';
import { recordEventView } from '../data/events/eventViews';
import type { Event } from '../data/records';

export function useRecordView({ id, category }: Event, userId: string | null) {
  const recordedId = useRef('');
  const onOpened = useEffectEvent(() => {
    track('event_view', { eventId: id, category });
    if (userId) recordEventView(id, 0, true);
  });
  useEffect(() => {
    // Returning to the same page doesn't count as another view.
    if (recordedId.current === id) return;
    recordedId.current = id;
    onOpened();
  }, [id]);
}
