import { backendClient } from '../core/backend/backendClient';
import { currentUserId } from '../core/backend/currentUser';
import { readOwnRow, recentOwnRow } from '../core/backend/ownRow';
import { callWrite } from '../core/backend/requests';
import { storage } from '../core/store/storage';
import { findThemeById, type GenderKey, THEME_KEY, themeAt } from './themes';

export type ThemeChoice = { gender: GenderKey; index: number };

/** What was stored, when it still names a theme. */
export const readChoice = (stored: any): ThemeChoice | null =>
  themeAt(stored?.gender, stored?.index) ? { gender: stored.gender, index: stored.index } : null;

/** The choice stored on this device. */
export const storedChoice = async () => readChoice(await storage.getJson(THEME_KEY));

export const storeChoice = ({ gender, index }: ThemeChoice) => storage.setJson(THEME_KEY, { gender, index });

/** A choice that the profile has not got yet. */
export const unsavedKey = (userId: string) => `@zuzez_theme_unsaved_${userId}`;

export async function unsavedChoice() {
  const userId = await currentUserId();
  return userId ? readChoice(await storage.getJson(unsavedKey(userId))) : null;
}

/** The choice that follows a signed-in person from device to device. */
export async function profileChoice(): Promise<ThemeChoice | null> {
  const userId = await currentUserId();
  if (!userId) return null;
  const row = await (recentOwnRow(userId) ?? readOwnRow(userId));
  const found = findThemeById(row?.theme_id);
  return found && { gender: found.gender, index: found.index };
}

export async function saveToProfile({ gender, index }: ThemeChoice) {
  const userId = await currentUserId();
  const theme = themeAt(gender, index);
  if (!userId || !theme) return;
  await storage.setJson(unsavedKey(userId), { gender, index });
  const stored = await callWrite('Theme.save', () =>
    backendClient.from('profiles').update({ theme_id: theme.id }).eq('id', userId),
  );
  if (stored) await storage.remove(unsavedKey(userId));
}
