import { browserStore } from '../core/store/browserStore';
import { parseThemeChoice, type ThemeChoice } from './themeChoice';
import { SAVED_THEME_KEY } from './themes';

/** The choice stored in this browser, before anything is drawn. */
export const initialThemeChoice = (): ThemeChoice | null => {
  try {
    return parseThemeChoice(JSON.parse(browserStore.get(SAVED_THEME_KEY) ?? 'null'));
  } catch {
    return null;
  }
};
