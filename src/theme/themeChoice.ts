import { backendClient } from '../core/backend/backendClient';
import { currentUserId } from '../core/backend/currentUser';
import { readOwnProfileRow, recentOwnProfileRow } from '../core/backend/ownProfileRow';
import { callWrite } from '../core/backend/requests';
import { storage } from '../core/store/storage';
import { findThemeById, type GenderKey, SAVED_THEME_KEY, themeAt } from './themes';

export type ThemeChoice = { gender: GenderKey; index: number };

/** Returns the stored choice, or null if that theme doesn't exist. */
export const parseThemeChoice = (value: any): ThemeChoice | null =>
  themeAt(value?.gender, value?.index) ? { gender: value.gender, index: value.index } : null;

export const getSavedTheme = async () => parseThemeChoice(await storage.getJson(SAVED_THEME_KEY));

export const saveTheme = ({ gender, index }: ThemeChoice) =>
  storage.setJson(SAVED_THEME_KEY, { gender, index });

/** Returns the storage key of a theme choice that hasn't been saved to the profile yet. */
export const unsentThemeKey = (userId: string) => `@zuzez_theme_unsaved_${userId}`;

export async function getUnsentTheme() {
  const userId = await currentUserId();
  return userId ? parseThemeChoice(await storage.getJson(unsentThemeKey(userId))) : null;
}

/** Reads the theme from the user's profile, which is shared by all their devices. */
export async function readProfileTheme(): Promise<ThemeChoice | null> {
  const userId = await currentUserId();
  if (!userId) return null;
  const row = await (recentOwnProfileRow(userId) ?? readOwnProfileRow(userId));
  const theme = findThemeById(row?.theme_id);
  return theme && { gender: theme.gender, index: theme.index };
}

export async function saveToProfile({ gender, index }: ThemeChoice) {
  const userId = await currentUserId();
  const theme = themeAt(gender, index);
  if (!userId || !theme) return;
  await storage.setJson(unsentThemeKey(userId), { gender, index });
  const isSaved = await callWrite(
    'themeChoice.saveToProfile',
    () => backendClient.from('profiles').update({ theme_id: theme.id }).eq('id', userId),
    { attempts: 1 },
  );
  if (isSaved) await storage.remove(unsentThemeKey(userId));
}
