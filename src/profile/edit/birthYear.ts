import { IS_BIRTHDAY_REQUIRED, MIN_AGE } from '../../core/settings/minAge';

const MIN_BIRTH_YEAR = 1920;

/**
 * Returns the typed year, null if it is empty and optional, or undefined if it is invalid or below the
 * minimum age.
 */
export function parseBirthYear(text: string, thisYear: number): number | null | undefined {
  const year = Number.parseInt(text.trim(), 10);
  if (!year) return IS_BIRTHDAY_REQUIRED ? undefined : null;
  return year >= MIN_BIRTH_YEAR && year <= thisYear - MIN_AGE ? year : undefined;
}
