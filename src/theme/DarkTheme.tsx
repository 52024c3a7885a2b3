import type { ReactNode } from 'react';
import { ThemeOverride, useColors } from './ThemeProvider';
import { ROYAL_OBSIDIAN } from './themes';

/** Around what is used in the dark, where a light theme would shine. */
export const DarkTheme = ({ children }: { children: ReactNode }) =>
  useColors().dark ? children : <ThemeOverride theme={ROYAL_OBSIDIAN}>{children}</ThemeOverride>;
