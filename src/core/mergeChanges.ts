import type { Json } from './backend/schema';
import { isEqual } from './isEqual';

type Fields = { [key: string]: Json | undefined };

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * Applies the difference between `start` and `form` to `stored`. For JSON columns: writing the whole form would
 * overwrite the keys that another device has changed since `start` was read.
 */
export function mergeChanges(stored: unknown, start: unknown, form: unknown): Fields {
  const merged = isFields(stored) ? { ...stored } : {};
  const [from, to] = [start, form].map((value) => (isFields(value) ? value : {}));
  for (const key of new Set([...Object.keys(from), ...Object.keys(to)])) {
    const [before, after] = [from[key], to[key]];
    if (isEqual(before, after)) continue;
    if (after === undefined) delete merged[key];
    else if (isFields(before) && isFields(after)) merged[key] = mergeChanges(merged[key], before, after);
    else merged[key] = after;
  }
  return merged;
}
