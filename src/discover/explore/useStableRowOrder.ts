import { useState } from 'react';

/** Moves the events that are shown further up the page to the end of a row. */
const moveRepeatsToEnd = <E extends { id: string }>(events: readonly E[], above: readonly string[]) => [
  ...events.filter(({ id }) => !above.includes(id)),
  ...events.filter(({ id }) => above.includes(id)),
];

interface RowOrderOptions {
  /** What stands above isn't known yet: the row comes when it is. */
  isWaiting?: boolean;
  /** The page was pulled down: the row is sorted again. */
  isRefreshing: boolean;
}

/**
 * Returns a row's events, those shown further up last. The order is set when the row first appears and stays while it is
 * read: later events are added at the end.
 */
export function useStableRowOrder<E extends { id: string }>(
  events: readonly E[],
  above: readonly string[],
  { isWaiting = false, isRefreshing }: RowOrderOptions,
) {
  const [order, setOrder] = useState<readonly string[] | null>(null);
  const sorted = () => moveRepeatsToEnd(events, above);
  if (isRefreshing && order) setOrder(null);
  if (!isRefreshing && !isWaiting && !order && events.length) setOrder(sorted().map(({ id }) => id));
  if (!order) return isWaiting ? [] : sorted();
  const indexOf = ({ id }: E) => (order.includes(id) ? order.indexOf(id) : order.length);
  return [...events].sort((a, b) => indexOf(a) - indexOf(b));
}
