import { FeedManager } from '../../data/events/feeds/feedManager';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { useIsEventListed } from '../../eventkit/eventStore';
import { openEventById } from '../../shell/openEventById';
import { Button } from '../../ui/Button';

/** Links from a past or cancelled event to the next date of the series. */
export function NextOccurrenceRow({ event }: { event: Event }) {
  const isListed = useIsEventListed();
  // The next event is created shortly after the end, possibly while this page is open.
  const { value: next } = useRead(
    event.id,
    () => FeedManager.fetchNextDate(event.id),
    event.next_event_id ?? '',
  );
  // Until the request has finished, use the id from the event row.
  const id = next === undefined ? event.next_event_id : next;
  if (!id || !isListed({ id })) return null;
  return <Button wide icon="arrow-right" label="See the next date" onPress={() => void openEventById(id)} />;
}
