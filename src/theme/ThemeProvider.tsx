import { type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import { currentUserId } from '../core/backend/currentUser';
import { signInChanges } from '../core/backend/ownSession';
import { appContext } from '../core/hooks/appContext';
import {
  profileChoice,
  saveToProfile,
  storeChoice,
  storedChoice,
  type ThemeChoice,
  unsavedChoice,
} from './choice';
import { choiceAtStart } from './choiceAtStart';
import { paintDocument } from './paintDocument';
import { type Roles, roles } from './roles';
import { GENDERS, type GenderKey, ROYAL_OBSIDIAN, THEMES, type Theme, themeAt } from './themes';

export type ThemeContextValue = {
  currentTheme: Theme;
  gender: GenderKey;
  themeIndex: number;
  changeTheme: (gender: GenderKey, index: number) => void;
  applyNeuralTheme: (fields: Partial<Theme> & Record<string, unknown>) => void;
  /** True once the choice stored on this device has been looked for. */
  ready: boolean;
};

const ThemeContext = appContext<ThemeContextValue | null>(null);
/** Apart from the theme's switches: nearly every component reads the colours, and renders again when this value changes. */
const RolesContext = appContext<Roles>(roles(ROYAL_OBSIDIAN));

function ThemeValue({ value, children }: { value: ThemeContextValue; children: ReactNode }) {
  return (
    <ThemeContext value={value}>
      <RolesContext value={roles(value.currentTheme)}>{children}</RolesContext>
    </ThemeContext>
  );
}

/** Draws a part of the screen in colours of its own. */
export function InTheme({ theme, children }: { theme: Theme; children: ReactNode }) {
  const around = useContext(ThemeContext);
  return around ? <ThemeValue value={{ ...around, currentTheme: theme }}>{children}</ThemeValue> : children;
}

type Shown = { gender: GenderKey; themeIndex: number; currentTheme: Theme };

const FIRST: Shown = { gender: GENDERS.MALE, themeIndex: 0, currentTheme: ROYAL_OBSIDIAN };

const shownBy = ({ gender, index }: ThemeChoice): Shown => ({
  gender,
  themeIndex: index,
  currentTheme: THEMES[gender][index],
});

export function ThemeProvider({ children }: { children: ReactNode }) {
  const [shown, setShown] = useState(() => {
    const choice = choiceAtStart();
    return choice ? shownBy(choice) : FIRST;
  });
  const [ready, setReady] = useState(false);

  const picked = useRef(false);
  const saving = useRef(Promise.resolve());

  const adopt = (choice: ThemeChoice) => setShown(shownBy(choice));
  // One after the other, so that the last pick is the one that stays.
  const save = (choice: ThemeChoice) => {
    saving.current = saving.current.then(() => saveToProfile(choice)).catch(() => {});
  };

  useEffect(() => {
    let person: string | null = null;
    const adoptOwn = async () => {
      // The profile holds an older one until what was picked without signal has reached it.
      const unsaved = await unsavedChoice();
      const kept = unsaved ?? (await profileChoice());
      // What was picked while the profile was on its way is newer.
      if (!kept || picked.current) return;
      if (unsaved) save(unsaved);
      adopt(kept);
      await storeChoice(kept);
    };
    const load = async () => {
      const stored = await storedChoice();
      if (stored && !picked.current) adopt(stored);
      setReady(true);
      person = await currentUserId();
      await adoptOwn();
    };
    void load();
    return signInChanges.listen((_, session) => {
      const next = session?.user.id ?? null;
      if (next === person) return;
      person = next;
      picked.current = false;
      void adoptOwn();
    });
  }, []);
  useEffect(() => paintDocument(roles(shown.currentTheme)), [shown.currentTheme]);

  const changeTheme = (gender: GenderKey, index: number) => {
    if (!themeAt(gender, index)) {
      setShown((now) => ({ ...now, currentTheme: THEMES[now.gender][now.themeIndex] }));
      return;
    }
    picked.current = true;
    adopt({ gender, index });
    void storeChoice({ gender, index });
    save({ gender, index });
  };

  const applyNeuralTheme = (fields: Partial<Theme> & Record<string, unknown>) =>
    setShown((now) => ({ ...now, currentTheme: { ...now.currentTheme, ...fields } }));

  return <ThemeValue value={{ ...shown, changeTheme, applyNeuralTheme, ready }}>{children}</ThemeValue>;
}

/** The current theme and its switches. Everything on screen stands inside the provider. */
export const useTheme = () => useContext(ThemeContext) as ThemeContextValue;

/** The colours to draw with. */
export const useRoles = (): Roles => useContext(RolesContext);
