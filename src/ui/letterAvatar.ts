const AVATAR_PALETTE = ['#0891b2', '#0d9488', '#7c3aed', '#dc2626', '#d97706', '#059669'];

/** Returns the first character of the name, for users without a picture. An emoji counts as one character. */
export const initialOf = (name: string | null | undefined, fallback = '?') =>
  ([...(name ?? '').trim().replace(/^@/, '')][0] ?? fallback).toUpperCase();

/** Returns the colour for a name, derived from its first character. */
export const avatarColorOf = (name: string | null | undefined, palette: readonly string[] = AVATAR_PALETTE) =>
  palette[(name ? name.charCodeAt(0) : 0) % palette.length];
