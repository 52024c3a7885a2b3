import { type ReactNode, useContext } from 'react';
import { roles } from './roles';
import { ThemeContext } from './ThemeProvider';
import { ROYAL_OBSIDIAN } from './themes';

/** Around what is used in the dark, where a light theme would shine. */
export function DarkTheme({ children }: { children: ReactNode }) {
  const theme = useContext(ThemeContext);
  if (!theme || roles(theme.currentTheme).dark) return children;
  return <ThemeContext value={{ ...theme, currentTheme: ROYAL_OBSIDIAN }}>{children}</ThemeContext>;
}
