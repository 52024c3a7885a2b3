const AVATAR_PALETTE = ['#0891b2', '#0d9488', '#7c3aed', '#dc2626', '#d97706', '#059669'];

export type Lettering = {
  /** How many letters. */
  letters?: number;
  /** From the first letters of the words, not of the whole name. */
  words?: boolean;
  /** Shown when there is no name. */
  fallback?: string;
};

/** Whole characters, so that an emoji at the start of a name is not cut in half. */
export function initials(
  name: string | null | undefined,
  { letters = 1, words, fallback = 'V' }: Lettering = {},
) {
  const given = (name ?? '').trim().replace(/^@/, '');
  const picked = words
    ? given
        .split(/\s+/)
        .slice(0, letters)
        .map((word) => [...word][0] ?? '')
    : [...given].slice(0, letters);
  return picked.join('').toUpperCase() || fallback;
}

/** The same name always has the same colour. */
export const avatarColor = (name: string | null | undefined, palette: readonly string[] = AVATAR_PALETTE) =>
  palette[(name ? name.charCodeAt(0) : 0) % palette.length];
