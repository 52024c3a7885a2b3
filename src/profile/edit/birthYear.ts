import { IS_BIRTHDAY_REQUIRED, MIN_AGE } from '../../core/settings/minAge';

const FIRST = 1920;

/** Returns the year as typed, null for none, and undefined if no account may have it. */
export function readBirthYear(typed: string, thisYear: number): number | null | undefined {
  const year = Number.parseInt(typed.trim(), 10);
  if (!year) return IS_BIRTHDAY_REQUIRED ? undefined : null;
  return year >= FIRST && year <= thisYear - MIN_AGE ? year : undefined;
}
