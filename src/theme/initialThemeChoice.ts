import type { ThemeChoice } from './themeChoice';

/** Returns null: phones read storage asynchronously, so the theme isn't known for the first render. */
export const initialThemeChoice = (): ThemeChoice | null => null;
