import type { Echo } from '../../data/events/night/echoes';

export const ECHO_RANK_BADGES = [
  { label: 'Top', color: '#c084fc' },
  { label: '2nd', color: '#fbbf24' },
  { label: '3rd', color: '#34d399' },
];

export interface EchoThread {
  top: Echo;
  /** Whatever was answered to it, and to that, in the order in which it was said. */
  replies: { echo: Echo; to?: string }[];
}

/** One flat thread for each echo that answers none of the others; threads keep the list's order. */
export function buildEchoThreads(echoes: Echo[]): EchoThread[] {
  const byId = new Map(echoes.map((echo) => [echo.id, echo]));
  const parentOf = (echo: Echo) => byId.get(echo.parent_id ?? '');
  const topOf = (echo: Echo): Echo => {
    const parent = parentOf(echo);
    return parent ? topOf(parent) : echo;
  };
  const threads = new Map<Echo, EchoThread>();
  for (const echo of echoes) if (!parentOf(echo)) threads.set(echo, { top: echo, replies: [] });
  for (const echo of [...echoes].sort((a, b) => Date.parse(a.created_at) - Date.parse(b.created_at))) {
    const parent = parentOf(echo);
    if (parent) threads.get(topOf(echo))?.replies.push({ echo, to: parent.profiles?.username ?? undefined });
  }
  return [...threads.values()];
}

/**
 * Whatever is on the screen keeps its place while numbers change and others write: nothing moves under a finger.
 * What came since stands where its order puts it, the newest first, what nobody has liked yet last.
 */
export function withStableOrder(
  visibleIds: readonly string[],
  next: readonly string[],
  isNewestFirst: boolean,
) {
  const addedIds = next.filter((id) => !visibleIds.includes(id));
  return isNewestFirst ? [...addedIds, ...visibleIds] : [...visibleIds, ...addedIds];
}
