import { isEqual } from './isEqual';

/**
 * Returns the fields that the user has changed. Drafts store only these, since the others may change
 * elsewhere.
 */
export const changedFields = <T extends object>(form: T, start: T) =>
  Object.fromEntries(
    Object.entries(form).filter(([key, value]) => !isEqual(value, start[key as keyof T])),
  ) as Partial<T>;
