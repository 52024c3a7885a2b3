import { browserStore } from '../core/store/browserStore';
import { parseThemeChoice, type ThemeChoice } from './themeChoice';
import { SAVED_THEME_KEY } from './themes';

/** Reads the theme saved in this browser synchronously, for the first render. */
export const initialThemeChoice = (): ThemeChoice | null => {
  try {
    return parseThemeChoice(JSON.parse(browserStore.get(SAVED_THEME_KEY) ?? 'null'));
  } catch {
    return null;
  }
};
