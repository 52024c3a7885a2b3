import type { Echo } from '../../data/events/night/echoes';

export const ECHO_RANK_BADGES = [
  { label: 'Top', color: '#c084fc' },
  { label: '2nd', color: '#fbbf24' },
  { label: '3rd', color: '#34d399' },
];

export interface EchoThread {
  top: Echo;
  /** All direct and indirect replies in chronological order. */
  replies: { echo: Echo; to?: string }[];
}

/** Groups echoes into flat threads, in the order of the list. */
export function buildEchoThreads(echoes: Echo[]): EchoThread[] {
  const byId = new Map(echoes.map((echo) => [echo.id, echo]));
  const parentOf = (echo: Echo) => byId.get(echo.parent_id ?? '');
  const rootEchoOf = (echo: Echo): Echo => {
    const parent = parentOf(echo);
    return parent ? rootEchoOf(parent) : echo;
  };
  const threads = new Map<Echo, EchoThread>();
  for (const echo of echoes) if (!parentOf(echo)) threads.set(echo, { top: echo, replies: [] });
  for (const echo of [...echoes].sort((a, b) => Date.parse(a.created_at) - Date.parse(b.created_at))) {
    const parent = parentOf(echo);
    if (parent)
      threads.get(rootEchoOf(echo))?.replies.push({ echo, to: parent.profiles?.username ?? undefined });
  }
  return [...threads.values()];
}

/**
 * Keeps the order of visible items while counts change, so that nothing moves under the finger. New items go
 * to the top if the newest are first, otherwise to the end.
 */
export function withStableOrder(
  visibleIds: readonly string[],
  next: readonly string[],
  isNewestFirst: boolean,
) {
  const addedIds = next.filter((id) => !visibleIds.includes(id));
  return isNewestFirst ? [...addedIds, ...visibleIds] : [...visibleIds, ...addedIds];
}
