import { backendClient } from '../core/backendClient';
import { callWrite } from '../core/calls';
import { currentUserId } from '../core/currentUser';
import { readOwnRow, recentOwnRow } from '../core/ownRow';
import { storage } from '../core/storage';
import { findThemeById, type GenderKey, themeAt } from './themes';

const KEY = '@zuzez_theme';

export type ThemeChoice = { gender: GenderKey; index: number };

/** The choice stored on this device, when it still names a theme. */
export async function storedChoice(): Promise<ThemeChoice | null> {
  const stored = await storage.getJson(KEY);
  return themeAt(stored?.gender, stored?.index) ? { gender: stored.gender, index: stored.index } : null;
}

export const storeChoice = ({ gender, index }: ThemeChoice) => storage.setJson(KEY, { gender, index });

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
  await callWrite('Theme.save', () =>
    backendClient.from('profiles').update({ theme_id: theme.id }).eq('id', userId),
  );
}
