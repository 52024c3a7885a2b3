/*
 * Expands a short palette per theme into a complete app theme, once when the module loads, and
 * hands it out by id. The lookup can't come back empty: an unknown id gets the first palette in
 * the list, so reordering the list changes the default.
 */
import { alpha, blendOver, ROYAL_OBSIDIAN, type Theme } from '../../theme';

/** Color themes of store pages; the first is the default. */
export const STORE_THEMES = [
  { id: 'midnight', label: 'Midnight', bg: '#0d1112', primary: '#00f2ff', text: '#ffffff' },
  { id: 'royal', label: 'Royal', bg: '#0a0a1a', primary: '#8b5cf6', text: '#e8e8ff' },
  { id: 'ember', label: 'Ember', bg: '#1a0a00', primary: '#f59e0b', text: '#fff8e8' },
  { id: 'forest', label: 'Forest', bg: '#040d0a', primary: '#10b981', text: '#e8fff5' },
  { id: 'crimson', label: 'Crimson', bg: '#1a0505', primary: '#ef4444', text: '#ffe8e8' },
  { id: 'pearl', label: 'Pearl', bg: '#f8f9fa', primary: '#1e293b', text: '#1e293b' },
  { id: 'slate', label: 'Slate', bg: '#1e293b', primary: '#38bdf8', text: '#e2e8f0' },
  { id: 'gold', label: 'Gold Rush', bg: '#111108', primary: '#eab308', text: '#fefce8' },
];

/**
 * The spread stands first so that the store's own colours replace those of the base theme, which
 * fills whatever a palette doesn't name. Muted text is blended against the store's background, not
 * the app's.
 */
const THEME_BY_ID = new Map<string, Theme>(
  STORE_THEMES.map(({ id, label, bg, primary, text }) => [
    id,
    {
      ...ROYAL_OBSIDIAN,
      id,
      name: label,
      background: bg,
      surface: bg,
      primary,
      accent: primary,
      text,
      textMuted: blendOver(alpha(text, 0.72), bg),
    },
  ]),
);

/** Returns the store's theme. Rendering in it keeps text readable, regardless of the app theme. */
export const storeThemeOf = (id: string) =>
  THEME_BY_ID.get(id) ?? (THEME_BY_ID.get(STORE_THEMES[0].id) as Theme);
