import { IS_BIRTHDAY_REQUIRED, MIN_AGE } from '../../core/settings/minAge';

const MIN_BIRTH_YEAR = 1920;

/** Returns the year as typed, null for none, and undefined if no account may have it. */
export function parseBirthYear(text: string, thisYear: number): number | null | undefined {
  const year = Number.parseInt(text.trim(), 10);
  if (!year) return IS_BIRTHDAY_REQUIRED ? undefined : null;
  return year >= MIN_BIRTH_YEAR && year <= thisYear - MIN_AGE ? year : undefined;
}
