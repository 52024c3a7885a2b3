import type { CardEvent } from '../eventkit/card/props';

/** Position of a strip between the cards. */
export interface StripPosition {
  key: string;
  /** Number of cards before the strip. */
  after: number;
  /** Number of cards after which the strip is repeated. */
  every?: number;
  /** True if the strip is omitted in the grid, where it would usually be empty. */
  isListOnly?: boolean;
}

export type FeedRow<S extends StripPosition = StripPosition> =
  /** The first card has its own height and contains the top line. */
  | { kind: 'first' | 'card'; key: string; event: CardEvent; index: number }
  /** `index` is the number of earlier occurrences of the strip. */
  | { kind: 'strip'; key: string; strip: S; index: number }
  | { kind: 'tiles'; key: string; events: CardEvent[] };

/** Number of tiles between two strips in the grid. */
const TILES_PER_STRIP = 6;

/** Returns the strips up to the end of the list, sorted by position. */
function positionStrips<S extends StripPosition>(strips: readonly S[], cards: number) {
  const all = strips.flatMap((strip) => {
    const positions = [{ strip, index: 0, after: strip.after }];
    while (strip.every && positions.at(-1)!.after < cards)
      positions.push({ strip, index: positions.length, after: strip.after + positions.length * strip.every });
    return positions;
  });
  return all.filter(({ after }) => after <= cards).sort((a, b) => a.after - b.after);
}

const toStripRow = <S extends StripPosition>({ strip, index }: { strip: S; index: number }): FeedRow<S> => ({
  kind: 'strip',
  key: `strip:${strip.key}${index ? `:${index}` : ''}`,
  strip,
  index,
});

function listRows<S extends StripPosition>(
  events: CardEvent[],
  strips: readonly S[],
  insertedIds: readonly string[],
): FeedRow<S>[] {
  const stripPositions = positionStrips(strips, events.length);
  let cardCount = 0;
  return events.flatMap((event, index) => {
    const isInserted = insertedIds.includes(event.id);
    if (!isInserted) cardCount++;
    return [
      { kind: index ? 'card' : 'first', key: event.id, event, index } as const,
      ...stripPositions.filter(({ after }) => !isInserted && after === cardCount).map(toStripRow),
    ];
  });
}

function gridRows<S extends StripPosition>(events: CardEvent[], all: readonly S[]): FeedRow<S>[] {
  const rows: FeedRow<S>[] = [];
  const strips = all.filter(({ isListOnly }) => !isListOnly);
  const stripPositions = positionStrips(strips, Math.max(events.length, ...strips.map(({ after }) => after)));
  let from = 0;
  const tiles = (to: number) => {
    if (to > from) rows.push({ kind: 'tiles', key: `tiles:${from}`, events: events.slice(from, to) });
    from = to;
  };
  for (const position of stripPositions) {
    // Repeated strips keep their distance in the grid too.
    const next = from + (position.index ? (position.strip.every ?? TILES_PER_STRIP) : TILES_PER_STRIP);
    if (next > events.length) break;
    tiles(next);
    rows.push(toStripRow(position));
  }
  tiles(events.length);
  return rows;
}

interface FeedRowsOptions {
  isGrid?: boolean;
  /** True if the list is complete, so that strips with a later position are added at the end. */
  isComplete?: boolean;
  /**
   * Ids of events inserted after loading. They aren't counted, so that the strips stay behind the same cards.
   */
  insertedIds?: readonly string[];
}

/** Builds the feed's rows: cards or tiles with strips in between. */
export function buildFeedRows<S extends StripPosition>(
  events: CardEvent[],
  strips: readonly S[],
  { isGrid, isComplete, insertedIds = [] }: FeedRowsOptions = {},
): FeedRow<S>[] {
  const rows = isGrid ? gridRows(events, strips) : listRows(events, strips, insertedIds);
  if (!isComplete || !events.length) return rows;
  const existingKeys = new Set(rows.map(({ key }) => key));
  const remainingStrips = strips
    .filter(({ every }) => !every)
    .map((strip) => toStripRow({ strip, index: 0 }));
  return [...rows, ...remainingStrips.filter(({ key }) => !existingKeys.has(key))];
}

/** Returns the index of the event's card, or -1 if it has none. */
export const rowIndexOf = (rows: readonly FeedRow[], eventId: string) =>
  rows.findIndex((row) => (row.kind === 'first' || row.kind === 'card') && row.event.id === eventId);
