import { type ReactNode, useContext } from 'react';
import { ThemeContext } from './ThemeProvider';
import type { Theme } from './themes';

/** Draws a part of the screen in colours of its own. */
export function InTheme({ theme, children }: { theme: Theme; children: ReactNode }) {
  const around = useContext(ThemeContext);
  return around ? (
    <ThemeContext value={{ ...around, currentTheme: theme }}>{children}</ThemeContext>
  ) : (
    children
  );
}
