import type { CardEvent } from '../eventkit/card/props';

/** Where a strip stands between the cards. */
export interface StripPosition {
  key: string;
  /** It follows this card, counted from 1. */
  after: number;
  /** And then again behind each further so many. */
  every?: number;
  /** In the grid its place would mostly stay empty. */
  isListOnly?: boolean;
}

export type FeedRow<S extends StripPosition = StripPosition> =
  /** The first card has a height of its own, and the top line above it. */
  | { kind: 'first' | 'card'; key: string; event: CardEvent; index: number }
  /** `index` counts how often the strip stood before. */
  | { kind: 'strip'; key: string; strip: S; index: number }
  | { kind: 'tiles'; key: string; events: CardEvent[] };

/** In the grid one strip follows each so many tiles. */
const TILES_PER_STRIP = 6;

/** The strips in the order of their places, up to the end of the list. */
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
    const isLate = insertedIds.includes(event.id);
    if (!isLate) cardCount++;
    return [
      { kind: index ? 'card' : 'first', key: event.id, event, index } as const,
      ...stripPositions.filter(({ after }) => !isLate && after === cardCount).map(toStripRow),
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
    // What comes again keeps its distance here too.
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
  /** Nothing follows: strips whose place would come later stand at the end, so that a short list has them too. */
  isWhole?: boolean;
  /** Events that came in between since the list was read: strips stay behind the cards that they stood behind. */
  insertedIds?: readonly string[];
}

/** The rows of the feed: its cards or tiles, and the strips at their fixed places between them. */
export function buildFeedRows<S extends StripPosition>(
  events: CardEvent[],
  strips: readonly S[],
  { isGrid, isWhole, insertedIds = [] }: FeedRowsOptions = {},
): FeedRow<S>[] {
  const rows = isGrid ? gridRows(events, strips) : listRows(events, strips, insertedIds);
  if (!isWhole || !events.length) return rows;
  const existingKeys = new Set(rows.map(({ key }) => key));
  const remainingStrips = strips
    .filter(({ every }) => !every)
    .map((strip) => toStripRow({ strip, index: 0 }));
  return [...rows, ...remainingStrips.filter(({ key }) => !existingKeys.has(key))];
}

/** The row in which an event stands as a card of its own; -1 where there is none. */
export const rowIndexOf = (rows: readonly FeedRow[], eventId: string) =>
  rows.findIndex((row) => (row.kind === 'first' || row.kind === 'card') && row.event.id === eventId);
