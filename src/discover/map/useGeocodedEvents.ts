import { useEffect, useEffectEvent, useState } from 'react';
import { type LatLon, latLonOf } from '../../core/geo';
import type { Event } from '../../data/records';
import { geocodeAddress } from '../../device/place/geocoder';

const eventAddressOf = ({ venue_name, city, address }: Event) =>
  [venue_name, city, address].filter(Boolean).join(', ');

/**
 * Returns the events with coordinates. Missing ones are geocoded from the address while this component is
 * mounted.
 */
export function useGeocodedEvents(events: Event[]): Event[] {
  const [geocoded, setGeocoded] = useState<Record<string, LatLon>>({});
  const missing = events.filter((event) => !latLonOf(event) && !geocoded[event.id]);
  const subject = missing.map(({ id }) => id).join();

  const geocodeMissing = useEffectEvent(async (end: AbortSignal) => {
    const spots: Record<string, LatLon> = {};
    for (const event of missing) {
      const spot = await geocodeAddress(eventAddressOf(event), end);
      if (end.aborted) return;
      if (spot) spots[event.id] = spot;
    }
    if (Object.keys(spots).length) setGeocoded((before) => ({ ...before, ...spots }));
  });
  useEffect(() => {
    if (!subject) return;
    const end = new AbortController();
    void geocodeMissing(end.signal);
    return () => end.abort();
  }, [subject]);

  return events.map((event) =>
    latLonOf(event) || !geocoded[event.id] ? event : { ...event, ...geocoded[event.id] },
  );
}
