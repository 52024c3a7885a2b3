import { isFlatRecord } from '../../core/text/records';
import type { Event } from '../records';

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

/** Checks the entries of each list column, because screens render them without further checks. */
const LIST_COLUMNS: Record<string, (entry: unknown) => boolean> = {
  // Old rows contain plain URLs.
  media: (item) => isText(item) || (isFlatRecord(item) && isText(item.url)),
  media_urls: isText,
  rsvp_tiers: isFlatRecord,
  schedule: isFlatRecord,
  tags: isText,
};

function parsed(text: string, otherwise: unknown) {
  try {
    return JSON.parse(text);
  } catch {
    return otherwise;
  }
}

/** Normalizes an event row: parses lists that were stored as JSON text and removes invalid entries. */
export function normalizeEvent<R extends object | null | undefined>(row: R): R extends object ? Event : R {
  if (!row) return row as never;
  const event: Record<string, any> = { ...row };
  if ('age_min' in event) event.age_restriction = event.age_min;
  for (const [column, isValidEntry] of Object.entries(LIST_COLUMNS)) {
    if (!event[column]) continue;
    const list = isText(event[column]) ? parsed(event[column], null) : event[column];
    event[column] = Array.isArray(list) ? list.filter(isValidEntry) : null;
  }
  if (isText(event.price) && event.price.trimStart().startsWith('{')) {
    const prices = parsed(event.price, event.price);
    event.price = isFlatRecord(prices) ? prices : event.price;
  }
  return event as never;
}

export function normalizeEvents(rows: object[] | null | undefined): Event[];
export function normalizeEvents(row: object): Event;
export function normalizeEvents(rows: object[] | object | null | undefined) {
  if (!rows) return [];
  return Array.isArray(rows) ? rows.map((row) => normalizeEvent(row)) : normalizeEvent(rows);
}
