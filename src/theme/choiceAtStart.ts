import type { ThemeChoice } from './choice';

/** Phones are quick to look it up, but not before the first picture. */
export const choiceAtStart = (): ThemeChoice | null => null;
