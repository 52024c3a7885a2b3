import { useState } from 'react';

/** Moves the events that are shown further up the page to the end of a row. */
export const repeatsLast = <E extends { id: string }>(events: readonly E[], above: readonly string[]) => [
  ...events.filter(({ id }) => !above.includes(id)),
  ...events.filter(({ id }) => above.includes(id)),
];

/**
 * Returns a row's events, those shown further up last. The order is set when the row first has events and stays while it
 * is read: later ones are added at the end. Pulling the page down sorts it again.
 */
export function useRowOrder<E extends { id: string }>(
  events: readonly E[],
  above: readonly string[],
  isRefreshing: boolean,
) {
  const [order, setOrder] = useState<readonly string[] | null>(null);
  if (isRefreshing && order) setOrder(null);
  if (!isRefreshing && !order && events.length) setOrder(repeatsLast(events, above).map(({ id }) => id));
  if (!order) return repeatsLast(events, above);
  const indexOf = ({ id }: E) => (order.includes(id) ? order.indexOf(id) : order.length);
  return [...events].sort((a, b) => indexOf(a) - indexOf(b));
}
