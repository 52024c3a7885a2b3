interface DiversifiableEvent {
  id?: string;
  category?: string | null;
  author_id?: string | null;
  _heatScore?: number;
}

interface DiversifyOptions {
  /** IDs of events that the viewer has already seen. */
  seenIds?: ReadonlySet<string>;
  /** The viewer's taste is unknown. */
  coldStart?: boolean;
  categoryPenalty?: number;
  hostPenalty?: number;
  exploration?: number;
}

/** Reorders events so that categories and hosts alternate and seen events come later. */
export function diversify<T extends DiversifiableEvent>(
  events: T[] | null | undefined,
  {
    seenIds = new Set(),
    coldStart = false,
    categoryPenalty = 0.35,
    hostPenalty = 0.25,
    exploration = 0.15,
  }: DiversifyOptions = {},
): T[] {
  if (!Array.isArray(events)) return events ?? [];
  if (events.length < 3) return events;

  const scoreOf = ({ _heatScore }: T) => (typeof _heatScore === 'number' ? _heatScore : 0);
  const bonus = Math.max(1, ...events.map(scoreOf)) * exploration * (coldStart ? 1.4 : 1);
  const remaining = events.map((event) => ({
    event,
    base: event.id && seenIds.has(event.id) ? scoreOf(event) * 0.6 : scoreOf(event) + bonus,
  }));

  const placed: T[] = [];
  const categories = new Map<unknown, number>();
  const hosts = new Map<unknown, number>();
  const adjusted = ({ event, base }: (typeof remaining)[number]) => {
    const repeats =
      (categories.get(event.category) ?? 0) * categoryPenalty +
      (hosts.get(event.author_id) ?? 0) * hostPenalty;
    return base * (1 - Math.min(0.85, repeats));
  };
  while (remaining.length) {
    const values = remaining.map(adjusted);
    const [{ event }] = remaining.splice(values.indexOf(Math.max(...values)), 1);
    placed.push(event);
    categories.set(event.category, (categories.get(event.category) ?? 0) + 1);
    hosts.set(event.author_id, (hosts.get(event.author_id) ?? 0) + 1);
  }
  return placed;
}
