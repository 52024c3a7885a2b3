/*
 * Holds the active theme and shares it through two contexts, one with the whole theme state and
 * one with the colours alone. On start the theme saved on the device is applied first, then an
 * unsent choice or else the profile's theme. A pick by the user wins over loads still under way
 * and is saved to both the device and the profile. `ThemeOverride` swaps the theme for a part of
 * the tree.
 */
import { type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import { currentUserId } from '../core/backend/currentUser';
import { authChanges } from '../core/backend/ownSession';
import { createAppContext } from '../core/hooks/createAppContext';
import { initialThemeChoice } from './initialThemeChoice';
import { paintDocument } from './paintDocument';
import { type Colors, roles } from './roles';
import {
  getSavedTheme,
  getUnsentTheme,
  readProfileTheme,
  saveTheme,
  saveToProfile,
  type ThemeChoice,
} from './themeChoice';
import { GENDERS, type GenderKey, ROYAL_OBSIDIAN, THEMES, type Theme, themeAt } from './themes';

export type ThemeContextValue = {
  currentTheme: Theme;
  gender: GenderKey;
  themeIndex: number;
  changeTheme: (gender: GenderKey, index: number) => void;
  applyNeuralTheme: (fields: Partial<Theme> & Record<string, unknown>) => void;
  /** True once the saved theme has been loaded from this device. */
  ready: boolean;
};

const ThemeContext = createAppContext<ThemeContextValue | null>(null);
/**
 * Separate from `ThemeContext`, because nearly every component reads the colours and re-renders when this
 * value changes.
 */
const ColorsContext = createAppContext<Colors>(roles(ROYAL_OBSIDIAN));

/**
 * Sets both contexts from the same theme, so `useTheme` and `useColors` agree below an override as
 * well.
 */
function ThemeValue({ value, children }: { value: ThemeContextValue; children: ReactNode }) {
  return (
    <ThemeContext value={value}>
      <ColorsContext value={roles(value.currentTheme)}>{children}</ColorsContext>
    </ThemeContext>
  );
}

/** Renders its children in another theme. */
export function ThemeOverride({ theme, children }: { theme: Theme; children: ReactNode }) {
  // Just `currentTheme` is replaced. The gender, the index and `changeTheme` still belong to the
  // surrounding provider, so a pick made inside an override changes the theme outside it.
  const context = useContext(ThemeContext);
  return context ? <ThemeValue value={{ ...context, currentTheme: theme }}>{children}</ThemeValue> : children;
}

type ActiveTheme = { gender: GenderKey; themeIndex: number; currentTheme: Theme };

const DEFAULT_THEME: ActiveTheme = { gender: GENDERS.MALE, themeIndex: 0, currentTheme: ROYAL_OBSIDIAN };

/**
 * Doesn't check the index, so the choice must be valid by now; `changeTheme` makes sure of that
 * with `themeAt`.
 */
const activeThemeOf = ({ gender, index }: ThemeChoice): ActiveTheme => ({
  gender,
  themeIndex: index,
  currentTheme: THEMES[gender][index],
});

export function ThemeProvider({ children }: { children: ReactNode }) {
  const [activeTheme, setActiveTheme] = useState(() => {
    const choice = initialThemeChoice();
    return choice ? activeThemeOf(choice) : DEFAULT_THEME;
  });
  const [ready, setReady] = useState(false);

  // A ref, because the loads below must see a pick made while they were waiting; a state value
  // would be the one from when they started.
  const hasPicked = useRef(false);
  const saveQueue = useRef(Promise.resolve());

  const applyChoice = (choice: ThemeChoice) => setActiveTheme(activeThemeOf(choice));
  // Save in sequence, so that the last choice wins.
  const save = (choice: ThemeChoice) => {
    // Each save starts when the one before has settled. The `catch` keeps a failed save from
    // blocking those after it.
    saveQueue.current = saveQueue.current.then(() => saveToProfile(choice)).catch(() => {});
  };

  useEffect(() => {
    let userId: string | null = null;
    const applyProfileTheme = async () => {
      // An unsent choice is newer than the profile.
      const unsaved = await getUnsentTheme();
      const latest = unsaved ?? (await readProfileTheme());
      // The user picked a theme while the profile was loading.
      if (!latest || hasPicked.current) return;
      // Sends the choice that hasn't reached the profile yet once more.
      if (unsaved) save(unsaved);
      applyChoice(latest);
      await saveTheme(latest);
    };
    const load = async () => {
      const saved = await getSavedTheme();
      if (saved && !hasPicked.current) applyChoice(saved);
      // Set before the user and the profile are read, so a slow connection doesn't delay it.
      setReady(true);
      userId = await currentUserId();
      await applyProfileTheme();
    };
    void load();
    return authChanges.watch((_, session) => {
      const nextUserId = session?.user.id ?? null;
      // Events for the same user, or for a guest who stays one, don't load the profile's theme
      // again.
      if (nextUserId === userId) return;
      userId = nextUserId;
      // A pick by the previous user must not keep out the next user's profile theme.
      hasPicked.current = false;
      void applyProfileTheme();
    });
  }, []);
  useEffect(() => paintDocument(roles(activeTheme.currentTheme)), [activeTheme.currentTheme]);

  const changeTheme = (gender: GenderKey, index: number) => {
    if (!themeAt(gender, index)) {
      // An invalid choice restores the plain theme of the current gender and index, which removes
      // an overlay. Nothing is saved, and it doesn't count as a pick.
      setActiveTheme((now) => ({ ...now, currentTheme: THEMES[now.gender][now.themeIndex] }));
      return;
    }
    hasPicked.current = true;
    applyChoice({ gender, index });
    void saveTheme({ gender, index });
    save({ gender, index });
  };

  // Overlays add up, as each is merged into the current theme. They aren't saved and leave gender
  // and index alone, from which `changeTheme` finds the plain theme again.
  const applyNeuralTheme = (fields: Partial<Theme> & Record<string, unknown>) =>
    setActiveTheme((now) => ({ ...now, currentTheme: { ...now.currentTheme, ...fields } }));

  return <ThemeValue value={{ ...activeTheme, changeTheme, applyNeuralTheme, ready }}>{children}</ThemeValue>;
}

/** Returns the current theme and functions for changing it. Must be used inside `ThemeProvider`. */
export const useTheme = () => useContext(ThemeContext) as ThemeContextValue;

/**
 * Works without a provider too: the colours are then those of `ROYAL_OBSIDIAN`.
 */
export const useColors = (): Colors => useContext(ColorsContext);
