import type { ReactNode } from 'react';
import { InTheme, useRoles } from './ThemeProvider';
import { ROYAL_OBSIDIAN } from './themes';

/** Around what is used in the dark, where a light theme would shine. */
export const DarkTheme = ({ children }: { children: ReactNode }) =>
  useRoles().dark ? children : <InTheme theme={ROYAL_OBSIDIAN}>{children}</InTheme>;
