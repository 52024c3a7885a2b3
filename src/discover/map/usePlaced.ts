import { useEffect, useEffectEvent, useState } from 'react';
import { type Spot, spotOf } from '../../core/geo';
import type { Event } from '../../data/records';
import { geocodeAddress } from '../../device/place/mapSearch';

const addressOf = ({ venue_name, city, address }: Event) =>
  [venue_name, city, address].filter(Boolean).join(', ');

/** The events with their coordinates; those that have none are looked up by their address while this is open. */
export function usePlaced(events: Event[]): Event[] {
  const [found, setFound] = useState<Record<string, Spot>>({});
  const missing = events.filter((event) => !spotOf(event) && !found[event.id]);
  const subject = missing.map(({ id }) => id).join();

  const look = useEffectEvent(async (end: AbortSignal) => {
    const spots: Record<string, Spot> = {};
    for (const event of missing) {
      const spot = await geocodeAddress(addressOf(event), end);
      if (end.aborted) return;
      if (spot) spots[event.id] = spot;
    }
    if (Object.keys(spots).length) setFound((before) => ({ ...before, ...spots }));
  });
  useEffect(() => {
    if (!subject) return;
    const end = new AbortController();
    void look(end.signal);
    return () => end.abort();
  }, [subject]);

  return events.map((event) =>
    spotOf(event) || !found[event.id] ? event : { ...event, ...found[event.id] },
  );
}
