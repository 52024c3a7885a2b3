import { FeedManager } from '../../data/events/feeds/feedManager';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { useIsEventListed } from '../../eventkit/eventStore';
import { openEventById } from '../../shell/openEventById';
import { Button } from '../../ui/Button';

/** Leads on from a night that is over or off to the one that takes place next. */
export function NextOccurrenceRow({ event }: { event: Event }) {
  const isStanding = useIsEventListed();
  // It is posted a moment after the end, when this page may lie open.
  const { value: next } = useRead(
    event.id,
    () => FeedManager.fetchNextDate(event.id),
    event.next_event_id ?? '',
  );
  // Until it is told, what was posted after this one.
  const id = next === undefined ? event.next_event_id : next;
  if (!id || !isStanding({ id })) return null;
  return <Button wide icon="arrow-right" label="See the next date" onPress={() => void openEventById(id)} />;
}
