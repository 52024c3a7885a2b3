import { useState } from 'react';
import type { LatLon } from '../../core/geo';
import { nearbyFirst } from './happeningNow';

/** Moves events that were already shown further up to the end of the row. */
const moveRepeatsToEnd = <E extends { id: string }>(events: readonly E[], idsAbove: readonly string[]) => [
  ...events.filter(({ id }) => !idsAbove.includes(id)),
  ...events.filter(({ id }) => idsAbove.includes(id)),
];

interface RowOrderOptions {
  /** The events above are still loading, so the row waits. */
  isWaiting?: boolean;
  /** A pull to refresh sorts the row again. */
  isRefreshing: boolean;
  /** Events near this location come first, even if they were shown further up. */
  near?: LatLon | null;
}

/**
 * Returns a row's events, with those shown further up last. The order is fixed when the row first appears;
 * new events are added at the end.
 */
export function useStableRowOrder<E extends { id: string }>(
  events: readonly E[],
  idsAbove: readonly string[],
  { isWaiting = false, isRefreshing, near = null }: RowOrderOptions,
) {
  const [order, setOrder] = useState<readonly string[] | null>(null);
  const sorted = () => nearbyFirst(moveRepeatsToEnd(events, idsAbove), near);
  if (isRefreshing && order) setOrder(null);
  if (!isRefreshing && !isWaiting && !order && events.length) setOrder(sorted().map(({ id }) => id));
  if (!order) return isWaiting ? [] : sorted();
  const indexOf = ({ id }: E) => (order.includes(id) ? order.indexOf(id) : order.length);
  return [...events].sort((a, b) => indexOf(a) - indexOf(b));
}
