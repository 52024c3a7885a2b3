const AVATAR_PALETTE = ['#0891b2', '#0d9488', '#7c3aed', '#dc2626', '#d97706', '#059669'];

/** Stands for somebody without a picture: the first character, whole, also when it is an emoji. */
export const initialOf = (name: string | null | undefined, fallback = '?') =>
  ([...(name ?? '').trim().replace(/^@/, '')][0] ?? fallback).toUpperCase();

/** The same name always has the same colour. */
export const avatarColorOf = (name: string | null | undefined, palette: readonly string[] = AVATAR_PALETTE) =>
  palette[(name ? name.charCodeAt(0) : 0) % palette.length];
