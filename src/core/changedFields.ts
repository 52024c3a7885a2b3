import { isEqual } from './isEqual';

/** What of a form differs from how it began: all that a draft has to keep, since the rest may change elsewhere. */
export const changedFields = <T extends object>(form: T, start: T) =>
  Object.fromEntries(
    Object.entries(form).filter(([key, value]) => !isEqual(value, start[key as keyof T])),
  ) as Partial<T>;
