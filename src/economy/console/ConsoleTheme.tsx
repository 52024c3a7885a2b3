import type { ReactNode } from 'react';
import { ROYAL_OBSIDIAN, ThemeOverride } from '../../theme';

const CONSOLE_THEME = {
  ...ROYAL_OBSIDIAN,
  background: '#000000',
  surface: '#131415',
  primary: '#f5c518',
  accent: '#10b981',
  glowColor: '#f5c518',
};

/** Black and gold theme, independent of the moderator's own. */
export const ConsoleTheme = ({ children }: { children: ReactNode }) => (
  <ThemeOverride theme={CONSOLE_THEME}>{children}</ThemeOverride>
);
