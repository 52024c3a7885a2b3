import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { paintDocument } from './paintDocument';
import { type Roles, roles } from './roles';
import { GENDERS, type GenderKey, ROYAL_OBSIDIAN, type Theme, themeAt } from './themes';

export type ThemeContextValue = {
  currentTheme: Theme;
  gender: GenderKey;
  themeIndex: number;
  changeTheme: (gender: GenderKey, index: number) => void;
  applyNeuralTheme: (fields: Partial<Theme> & Record<string, unknown>) => void;
  /** True once the choice stored on this device has been looked for. */
  ready: boolean;
};

const ThemeContext = createContext<ThemeContextValue | null>(null);

type Shown = { gender: GenderKey; themeIndex: number; currentTheme: Theme };

export function ThemeProvider({ children }: { children: ReactNode }) {
  const [shown, setShown] = useState<Shown>({
    gender: GENDERS.MALE,
    themeIndex: 0,
    currentTheme: ROYAL_OBSIDIAN,
  });
  const [ready, setReady] = useState(false);

  useEffect(() => setReady(true), []);
  useEffect(() => paintDocument(roles(shown.currentTheme)), [shown.currentTheme]);

  const changeTheme = (gender: GenderKey, themeIndex: number) => {
    const theme = themeAt(gender, themeIndex);
    setShown((now) =>
      theme
        ? { gender, themeIndex, currentTheme: theme }
        : { ...now, currentTheme: themeAt(now.gender, now.themeIndex) ?? ROYAL_OBSIDIAN },
    );
  };

  const applyNeuralTheme = (fields: Partial<Theme> & Record<string, unknown>) =>
    setShown((now) => ({ ...now, currentTheme: { ...now.currentTheme, ...fields } }));

  return <ThemeContext value={{ ...shown, changeTheme, applyNeuralTheme, ready }}>{children}</ThemeContext>;
}

/** The current theme and its switches. Everything on screen stands inside the provider. */
export const useTheme = () => useContext(ThemeContext) as ThemeContextValue;

/** The colours to draw with. */
export const useRoles = (): Roles => roles(useContext(ThemeContext)?.currentTheme ?? ROYAL_OBSIDIAN);
