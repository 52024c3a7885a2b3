import { browserStore } from '../core/store/browserStore';
import { readChoice, THEME_KEY, type ThemeChoice } from './choice';

/** The choice stored in this browser, before anything is drawn. */
export const choiceAtStart = (): ThemeChoice | null => {
  try {
    return readChoice(JSON.parse(browserStore.get(THEME_KEY) ?? 'null'));
  } catch {
    return null;
  }
};
