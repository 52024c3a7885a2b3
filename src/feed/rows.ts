import type { CardEvent } from '../eventkit/card/props';

/** Where a strip stands between the cards. */
export interface Place {
  key: string;
  /** It follows this card, counted from 1. */
  after: number;
  /** And then again behind each further so many. */
  every?: number;
  /** In the grid its place would mostly stay empty. */
  isListOnly?: boolean;
}

export type FeedRow<S extends Place = Place> =
  /** The first card has a height of its own, and the top line above it. */
  | { kind: 'first' | 'card'; key: string; event: CardEvent; index: number }
  /** `index` counts how often the strip stood before. */
  | { kind: 'strip'; key: string; strip: S; index: number }
  | { kind: 'tiles'; key: string; events: CardEvent[] };

/** In the grid one strip follows each so many tiles. */
const TILES = 6;

/** The strips in the order of their places, up to the end of the list. */
function placed<S extends Place>(strips: readonly S[], cards: number) {
  const all = strips.flatMap((strip) => {
    const places = [{ strip, index: 0, after: strip.after }];
    while (strip.every && places.at(-1)!.after < cards)
      places.push({ strip, index: places.length, after: strip.after + places.length * strip.every });
    return places;
  });
  return all.filter(({ after }) => after <= cards).sort((a, b) => a.after - b.after);
}

const stripRow = <S extends Place>({ strip, index }: { strip: S; index: number }): FeedRow<S> => ({
  kind: 'strip',
  key: `strip:${strip.key}${index ? `:${index}` : ''}`,
  strip,
  index,
});

function listRows<S extends Place>(
  events: CardEvent[],
  strips: readonly S[],
  late: readonly string[],
): FeedRow<S>[] {
  const places = placed(strips, events.length);
  let counted = 0;
  return events.flatMap((event, index) => {
    const isLate = late.includes(event.id);
    if (!isLate) counted++;
    return [
      { kind: index ? 'card' : 'first', key: event.id, event, index } as const,
      ...places.filter(({ after }) => !isLate && after === counted).map(stripRow),
    ];
  });
}

function gridRows<S extends Place>(events: CardEvent[], all: readonly S[]): FeedRow<S>[] {
  const rows: FeedRow<S>[] = [];
  const strips = all.filter(({ isListOnly }) => !isListOnly);
  const places = placed(strips, Math.max(events.length, ...strips.map(({ after }) => after)));
  let from = 0;
  const tiles = (to: number) => {
    if (to > from) rows.push({ kind: 'tiles', key: `tiles:${from}`, events: events.slice(from, to) });
    from = to;
  };
  for (const place of places) {
    // What comes again keeps its distance here too.
    const next = from + (place.index ? (place.strip.every ?? TILES) : TILES);
    if (next > events.length) break;
    tiles(next);
    rows.push(stripRow(place));
  }
  tiles(events.length);
  return rows;
}

interface Shape {
  isGrid?: boolean;
  /** Nothing follows: strips whose place would come later stand at the end, so that a short list has them too. */
  isWhole?: boolean;
  /** Events that came in between since the list was read: strips stay behind the cards that they stood behind. */
  late?: readonly string[];
}

/** The rows of the feed: its cards or tiles, and the strips at their fixed places between them. */
export function feedRows<S extends Place>(
  events: CardEvent[],
  strips: readonly S[],
  { isGrid, isWhole, late = [] }: Shape = {},
): FeedRow<S>[] {
  const rows = isGrid ? gridRows(events, strips) : listRows(events, strips, late);
  if (!isWhole || !events.length) return rows;
  const standing = new Set(rows.map(({ key }) => key));
  const others = strips.filter(({ every }) => !every).map((strip) => stripRow({ strip, index: 0 }));
  return [...rows, ...others.filter(({ key }) => !standing.has(key))];
}

/** The row in which an event stands as a card of its own; -1 where there is none. */
export const rowOf = (rows: readonly FeedRow[], eventId: string) =>
  rows.findIndex((row) => (row.kind === 'first' || row.kind === 'card') && row.event.id === eventId);
