import { browserStore } from '../core/store/browserStore';
import { readChoice, type ThemeChoice } from './choice';
import { THEME_KEY } from './themes';

/** The choice stored in this browser, before anything is drawn. */
export const choiceAtStart = (): ThemeChoice | null => {
  try {
    return readChoice(JSON.parse(browserStore.get(THEME_KEY) ?? 'null'));
  } catch {
    return null;
  }
};
