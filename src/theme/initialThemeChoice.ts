import type { ThemeChoice } from './themeChoice';

/** Phones are quick to look it up, but not before the first picture. */
export const initialThemeChoice = (): ThemeChoice | null => null;
