import { MIN_AGE } from '../../core/settings/minAge';

const FIRST = 1920;

/** The year as typed: null for none, undefined for one in which nobody here was born. */
export function readBirthYear(typed: string, thisYear: number): number | null | undefined {
  const year = Number.parseInt(typed.trim(), 10);
  if (!year) return null;
  return year >= FIRST && year <= thisYear - MIN_AGE ? year : undefined;
}
