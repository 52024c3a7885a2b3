import type { Event } from '../../data/records';

type PackableEvent = Pick<Event, 'id'> & { poster_mode?: boolean | null };

/** Possible ratios of height to width for the picture of a tile. */
const POSTER_ASPECTS = [1.25, 1.4, 1.55];
const ASPECTS = [0.75, 0.95, 1.15, 1.35];
/** Height of a tile's text, relative to the column width. */
const TILE_TEXT_RATIO = 0.35;

export interface PackedItem<T> {
  event: T;
  aspect: number;
}

/** Returns the same non-negative integer for the same value. */
export function hashId(value: unknown): number {
  const text = value ? String(value) : '';
  let hash = 0;
  for (let at = 0; at < text.length; at++) hash = (hash * 31 + text.charCodeAt(at)) | 0;
  return Math.abs(hash);
}

/**
 * Returns the aspect ratio of an event's tile. It varies within the grid, but is always the same for an
 * event.
 */
export function aspectFor({ id, poster_mode }: Partial<PackableEvent>): number {
  const aspects = poster_mode ? POSTER_ASPECTS : ASPECTS;
  return aspects[hashId(id) % aspects.length];
}

/** Distributes events to columns, each to the shortest one. */
export function packMasonry<T extends PackableEvent>(
  events: readonly (T | null | undefined)[],
  { columns = 2 } = {},
): PackedItem<T>[][] {
  const packedColumns = Array.from({ length: Math.max(1, columns) }, () => ({
    height: 0,
    items: [] as PackedItem<T>[],
  }));
  for (const event of events) {
    if (!event?.id) continue;
    const aspect = aspectFor(event);
    const shortest = packedColumns.reduce((low, column) => (column.height < low.height ? column : low));
    shortest.items.push({ event, aspect });
    shortest.height += aspect + TILE_TEXT_RATIO;
  }
  return packedColumns.map(({ items }) => items);
}
