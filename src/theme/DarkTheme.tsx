import type { ReactNode } from 'react';
import { ThemeOverride, useColors } from './ThemeProvider';
import { ROYAL_OBSIDIAN } from './themes';

/** Renders its children in a dark theme, for screens that are used in dark venues. */
export const DarkTheme = ({ children }: { children: ReactNode }) =>
  useColors().dark ? children : <ThemeOverride theme={ROYAL_OBSIDIAN}>{children}</ThemeOverride>;
