import type { Event } from '../records';

const JSON_COLUMNS = ['media', 'media_urls', 'rsvp_tiers', 'schedule', 'tags'];

function parsed(text: string, otherwise: unknown) {
  try {
    return JSON.parse(text);
  } catch {
    return otherwise;
  }
}

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

/** An event row as the app uses it: lists that were stored as JSON text are lists again. */
export function normalizeEvent<R extends object | null | undefined>(row: R): R extends object ? Event : R {
  if (!row) return row as never;
  const event: Record<string, any> = { ...row };
  if ('age_min' in event) event.age_restriction = event.age_min;
  for (const column of JSON_COLUMNS) if (isText(event[column])) event[column] = parsed(event[column], null);
  if (isText(event.price) && event.price.trimStart().startsWith('{'))
    event.price = parsed(event.price, event.price);
  return event as never;
}

export function normalizeEvents(rows: object[] | null | undefined): Event[];
export function normalizeEvents(row: object): Event;
export function normalizeEvents(rows: object[] | object | null | undefined) {
  if (!rows) return [];
  return Array.isArray(rows) ? rows.map((row) => normalizeEvent(row)) : normalizeEvent(rows);
}
