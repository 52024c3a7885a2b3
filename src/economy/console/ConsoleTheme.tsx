import { type ReactNode, useContext } from 'react';
import { ROYAL_OBSIDIAN } from '../../theme';
import { ThemeContext } from '../../theme/ThemeProvider';

const CONSOLE = {
  ...ROYAL_OBSIDIAN,
  background: '#000000',
  surface: '#131415',
  primary: '#f5c518',
  accent: '#10b981',
  glowColor: '#f5c518',
};

/** Black and gold, whatever colours the moderator has chosen. */
export function ConsoleTheme({ children }: { children: ReactNode }) {
  const theme = useContext(ThemeContext);
  return theme && <ThemeContext value={{ ...theme, currentTheme: CONSOLE }}>{children}</ThemeContext>;
}
